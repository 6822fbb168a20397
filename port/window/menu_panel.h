// The menu as a layer of its own, for a game that goes on behind it.
#pragma once

#include <cstdint>
#include <vector>

#include "common/menu/menu_model.h"

namespace port {

class MenuPanel {
  public:
    // Lays the menu over the pixels, which may be a clear layer. It is drawn again when it has
    // changed or the size has.
    void Draw(ostrel::Menu& menu, uint32_t* pixels, int width, int height);
    void Changed() { drawnWidth = 0; }

  private:
    void Redraw(ostrel::Menu& menu, int width, int height);

    std::vector<uint32_t> layer;
    int drawnWidth = 0, drawnHeight = 0;
};

}  // namespace port
