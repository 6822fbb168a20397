// The game's still picture that the menu stands on, with as many pixels as the menu is drawn in:
// the window's, or on a CRT the game's own.
#pragma once

#include <cstdint>
#include <vector>

#include "runtime/video/gpu/picture_fit.h"

namespace port {

class Port;
class Window;

class MenuBackground {
  public:
    MenuBackground(Port& game, const Window& gameWindow) : port(game), window(gameWindow) {}

    // False when there is no picture yet.
    bool Take();
    // Whether the window still shows it in the size that it was taken for.
    bool Fits() const;

    std::vector<uint32_t> pixels;
    uint32_t width = 0, height = 0;

  private:
    struct Size {
        uint32_t width, height;
    };

    Size WindowsSize() const;
    Size GamesSize() const;

    Port& port;
    const Window& window;
    trevask::video::PictureRect area = {};
};

}  // namespace port
