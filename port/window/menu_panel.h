// The menu in a match: a panel of the HUD, so that the game, which goes on, is seen behind it.
#pragma once

#include <cstdint>
#include <vector>

#include "common/menu/menu_model.h"

namespace port {

class MenuPanel {
  public:
    explicit MenuPanel(ostrel::Menu& shownMenu) : menu(shownMenu) {}
    ~MenuPanel();
    MenuPanel(const MenuPanel&) = delete;
    MenuPanel& operator=(const MenuPanel&) = delete;

    // Once a pass. It is drawn again when the menu has changed.
    void Update(bool show, bool changed);

  private:
    void Draw(uint32_t* pixels, int width, int height);
    void Redraw(int width, int height);

    ostrel::Menu& menu;
    bool shown = false;
    std::vector<uint32_t> layer;
    int drawnWidth = 0, drawnHeight = 0;
};

}  // namespace port
