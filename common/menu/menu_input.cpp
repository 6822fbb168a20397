// The ways through the menu by buttons.
#include <algorithm>
#include <utility>

#include "common/menu/menu_model.h"
#include "common/menu/wrapped.h"

namespace ostrel {

void Menu::Open() {
    slotCache.clear();
    notice.clear();
    hotkeyFeature = -1;
    choosingSlot = false;
    confirming = false;
    armedQuick = -1;
    armedRow.reset();
    Fill();
    open = true;
}

Menu::Chosen Menu::Buttons(uint32_t buttons) {
    if (buttons == 0 || !open || hotkeyFeature >= 0) return {};
    BeginPress();
    return Tabbed() ? TabbedButtons(buttons) : PlainButtons(buttons);
}

void Menu::BeginPress() {
    notice.clear();
    armedRowBefore = std::exchange(armedRow, std::nullopt);
    armedQuickBefore = std::exchange(armedQuick, -1);
}

void Menu::EndConfirmation() {
    confirming = false;
    row = confirmReturn;
    Fill();
}

Menu::Chosen Menu::PlainButtons(uint32_t buttons) {
    if (rows.empty()) return {};
    if (confirming && buttons & (kMenuLeft | kMenuBack)) {
        EndConfirmation();
        return {};
    }
    if (buttons & kMenuBack) {
        GoBack();
        return {};
    }
    const int count = static_cast<int>(rows.size());
    if (buttons & kMenuUp) row = Wrapped(row - 1, count);
    if (buttons & kMenuDown) row = Wrapped(row + 1, count);
    return RowButtons(buttons);
}

Menu::Chosen Menu::TabbedButtons(uint32_t buttons) {
    if (choosingSlot) {
        if (buttons & (kMenuLeft | kMenuRight)) {
            MoveSlot(buttons & kMenuLeft ? -1 : 1);
        } else {
            choosingSlot = false;
        }
        return {};
    }
    if (confirming && buttons & (kMenuLeft | kMenuBack)) {
        EndConfirmation();
        return {};
    }
    if (buttons & kMenuBack) {
        if (!page.empty()) focus = Focus::Rows;
        GoBack();
        return {};
    }
    if (buttons & (kMenuPreviousTab | kMenuNextTab)) {
        ShowTab(buttons & kMenuNextTab ? tab + 1 : tab - 1);
        focus = rows.empty() ? Focus::Tabs : Focus::Rows;
        return {};
    }
    switch (focus) {
        case Focus::Quick: return QuickButtons(buttons);
        case Focus::Tabs: TabStripButtons(buttons); return {};
        case Focus::Rows: return TabbedRowButtons(buttons);
    }
    return {};
}

void Menu::GoBack() {
    if (page.empty()) {
        open = false;
    } else {
        Leave();
    }
}

Menu::Chosen Menu::QuickButtons(uint32_t buttons) {
    if (buttons & kMenuLeft) {
        quickRow = std::max(quickRow - 1, 0);
    } else if (buttons & kMenuRight) {
        quickRow = std::min<int>(quickRow + 1, quick.size() - 1);
    } else if (buttons & kMenuDown) {
        if (!shownTabs.empty()) focus = Focus::Tabs;
    } else if (buttons & kMenuChoose) {
        return ChooseQuick();
    }
    return {};
}

void Menu::TabStripButtons(uint32_t buttons) {
    if (buttons & (kMenuLeft | kMenuRight)) {
        ShowTab(buttons & kMenuLeft ? tab - 1 : tab + 1);
    } else if (buttons & kMenuUp) {
        focus = Focus::Quick;
    } else if (buttons & (kMenuDown | kMenuChoose)) {
        if (!rows.empty()) focus = Focus::Rows;
    }
}

Menu::Chosen Menu::TabbedRowButtons(uint32_t buttons) {
    const Focus above = shownTabs.empty() ? Focus::Quick : Focus::Tabs;
    if (rows.empty()) {
        focus = Focus::Tabs;
        return {};
    }
    const Row& selected = rows[row];
    if (buttons & kMenuUp) {
        if (row == 0) {
            focus = above;
        } else {
            --row;
        }
    } else if (buttons & kMenuDown) {
        row = Wrapped(row + 1, static_cast<int>(rows.size()));
    } else if (buttons & (kMenuLeft | kMenuRight) && IsSwitch(selected)) {
        SetSwitch(selected, buttons & kMenuRight);
    } else if (buttons & kMenuHotkey && config.hotkeyText) {
        if (selected.kind != RowKind::Feature) return {};
        hotkeyFeature = static_cast<int>(selected.index);
        hotkeyNote.clear();
    } else if (buttons & kMenuDefault) {
        SetToDefault(selected);
    } else {
        return RowButtons(buttons);
    }
    return {};
}

Menu::Chosen Menu::RowButtons(uint32_t buttons) {
    const bool choose = buttons & kMenuChoose;
    const int direction = buttons & kMenuLeft ? -1 : choose || buttons & kMenuRight ? 1 : 0;
    if (rows.empty() || direction == 0) return {};
    const Row selected = rows[row];  // A copy: another page has other rows.
    switch (selected.kind) {
        case RowKind::Slot: MoveSlot(direction); return {};
        case RowKind::Mute: config.setMuted(!config.muted()); return {};
        case RowKind::Speed:
            if (choose) {
                speed = Wrapped(speed + 1, static_cast<int>(config.speeds.size()));
            } else {
                SetSpeed(speed + direction);
            }
            return {};
        case RowKind::Favourites: ChangeFavourite(selected.index, direction); return {};
        case RowKind::Feature:
            if (ChangeFeature(selected.index, direction, choose)) return {};
            break;
        default: break;
    }
    if (choose) return ChooseRow(selected);
    if (direction < 0 && !page.empty()) Leave();
    if (direction > 0 && selected.kind == RowKind::PageLink) Enter(selected.text);
    return {};
}

}  // namespace ostrel
