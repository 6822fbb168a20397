// The parts of the menu with tabs, from top to bottom. Each leaves the places where the mouse acts.
#pragma once

#include <string>

#include "common/menu/menu_model.h"
#include "common/menu/menu_painter.h"

namespace ostrel {

// What the menu says about the selected entry.
struct MenuFocus {
    Menu::RowText text;
    const MenuImage* picture = nullptr;  // Of the slot's state.
    std::string notice;                  // In place of the description.
    float seconds = 0;                   // Since it was selected; moving texts go by it.

    const std::string& Message() const { return notice.empty() ? text.description : notice; }
};

// Between the strips at the top and the footer.
struct MenuBody {
    float top;
    MenuArea rows;
    MenuArea description;
    int lines;  // Of the description below the rows; 0 when it has a column at their right.
};

void AddHit(Menu& menu, Menu::HitArea::Kind kind, int index, const MenuArea& area);
const MenuTab& CurrentTab(const Menu& menu);

MenuFocus DescribeFocus(const Menu& menu);

void DrawQuickRow(Menu& menu, const MenuPainter& paint);
void DrawTabStrip(Menu& menu, const MenuPainter& paint);
void DrawRows(Menu& menu, const MenuPainter& paint, const MenuArea& place, float seconds);
void DrawDescription(Menu& menu, const MenuPainter& paint, const MenuBody& body,
                     const MenuFocus& focus);
void DrawFooter(const Menu& menu, const MenuPainter& paint);
void DrawHotkeyPrompt(const Menu& menu, const MenuPainter& paint);

}  // namespace ostrel
