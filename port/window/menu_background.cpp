#include "port/window/menu_background.h"

#include <algorithm>

#include "port/core/port.h"
#include "port/window/screen/resize.h"
#include "port/window/screen/window.h"

namespace port {

bool MenuBackground::Take() {
    if (!port.MenuPicture(pixels, width, height)) return false;
    const Size size = port.menu.overlay.retro ? GamesSize() : WindowsSize();
    if (size.width != 0 && size.height != 0 && (size.width != width || size.height != height)) {
        pixels = Resize(pixels, width, height, size.width, size.height);
        width = size.width;
        height = size.height;
    }
    area = window.Area(width, height);
    return true;
}

bool MenuBackground::Fits() const {
    const auto now = window.Area(width, height);
    return now.w == area.w && now.h == area.h;
}

MenuBackground::Size MenuBackground::WindowsSize() const {
    const auto shown = window.Area(width, height);
    return {static_cast<uint32_t>(shown.w + 0.5f), static_cast<uint32_t>(shown.h + 0.5f)};
}

// In its own dots, which are what the menu's CRT look is drawn for.
MenuBackground::Size MenuBackground::GamesSize() const {
    constexpr uint32_t kMostFieldLines = 300;
    const bool interlaced = height > kMostFieldLines;
    return {std::min(width, port.ScreenMode(true).dots), interlaced ? height / 2 : height};
}

}  // namespace port
