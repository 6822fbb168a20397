// Touches: for the controls on the screen, or else the mouse's.
#include <SDL3/SDL.h>
#include <algorithm>
#include <utility>

#include "common/png.h"
#include "port/core/port.h"
#include "port/window/window_loop.h"
#include "runtime/game_registry.h"

namespace port {
namespace {

bool IsMouse(const SDL_Event& event) {
    return event.type >= SDL_EVENT_MOUSE_MOTION && event.type <= SDL_EVENT_MOUSE_WHEEL;
}

bool IsFinger(const SDL_Event& event) {
    return event.type >= SDL_EVENT_FINGER_DOWN && event.type <= SDL_EVENT_FINGER_CANCELED;
}

// SDL makes one of each touch.
bool IsTouchAsMouse(const SDL_Event& event) {
    switch (event.type) {
        case SDL_EVENT_MOUSE_MOTION: return event.motion.which == SDL_TOUCH_MOUSEID;
        case SDL_EVENT_MOUSE_BUTTON_DOWN:
        case SDL_EVENT_MOUSE_BUTTON_UP: return event.button.which == SDL_TOUCH_MOUSEID;
        case SDL_EVENT_MOUSE_WHEEL: return event.wheel.which == SDL_TOUCH_MOUSEID;
        default: return false;
    }
}

bool HasTouchScreen() {
    int count = 0;
    SDL_free(SDL_GetTouchDevices(&count));
    return count > 0;
}

}  // namespace

// X11 first tells of a touch as if the mouse had done it, then SDL makes a mouse's event of it, and
// then the finger comes. So that a touch acts once, the mouse's own events wait for the next pass
// where there is a touch screen, and are dropped if a touch follows them.
bool WindowLoop::WaitsForFinger(const SDL_Event& event) {
    const bool fromTouch = IsFinger(event) || IsTouchAsMouse(event);
    touched |= fromTouch;
    if (fromTouch || !IsMouse(event) || !HasTouchScreen()) return false;
    newMouseEvents.push_back(event);
    return true;
}

void WindowLoop::TakeMouse() {
    const std::vector<SDL_Event> due =
        std::exchange(mouseEvents, std::exchange(newMouseEvents, {}));
    if (std::exchange(touched, false)) {
        mouseEvents.clear();
        return;
    }
    for (const SDL_Event& event : due) TakeEvent(event);
}

bool WindowLoop::TouchTakes(const SDL_Event& event) {
    const bool controls = trevask::FeatureValue("touch_controls") != int(TouchControls::Mode::Off);
    if (controls && IsTouchAsMouse(event)) return true;
    if (touch.Event(event)) return true;
    const bool menuTakesMouse = port.menu.menu.open && !touch.Editing();
    return !menuTakesMouse && touch.MouseEvent(event, window.Handle());
}

void WindowLoop::ReadTouches() {
    constexpr int kDirections = 12;  // How far the pad's are above the menu's, which are in order.
    const int mode = std::clamp(trevask::FeatureValue("touch_controls"), 0, 2);
    touch.SetMode(static_cast<TouchControls::Mode>(mode));
    if (std::exchange(port.touchLayoutRequest, false)) touch.EditStart();
    const uint16_t word = touch.Read(port.menu.menu.open);
    input.pads[0] |= word;
    input.menuButtons |= touch.Menu() | word >> kDirections;
    if (touch.TakeMenuPress()) ToggleMenu();
    if (touch.TakeEscPress() && !port.menu.menu.open) ToggleMenu();
}

// The window, with the controls over whatever it shows.
void WindowLoop::Show() {
    int width = 0, height = 0;
    SDL_GetWindowSizeInPixels(window.Handle(), &width, &height);
    const auto area =
        pictureWidth == 0 ? window.Area(320, 224) : window.Area(pictureWidth, pictureHeight);
    touch.Layout(width, height, {area.x, area.y, area.w, area.h});
    if (touch.TakePicture(touchPicture, touchWidth, touchHeight)) {
        window.SetLayer(touchPicture, static_cast<uint32_t>(touchWidth),
                        static_cast<uint32_t>(touchHeight));
    }
    window.Show();
}

// For looking at: over grey, as they lie over the game.
void WindowLoop::WriteTouchShot(const std::string& path) const {
    constexpr uint32_t kUnder = 90;
    if (touchPicture.empty()) return;
    std::vector<uint32_t> pixels = touchPicture;
    for (uint32_t& pixel : pixels) {
        const uint32_t under = (255 - (pixel >> 24)) * kUnder / 255;
        const auto part = [&](int shift) {
            return std::min(255u, (pixel >> shift & 0xFF) + under) << shift;
        };
        pixel = part(0) | part(8) | part(16) | 0xFF000000;
    }
    WritePngFile(path, pixels, static_cast<uint32_t>(touchWidth),
                 static_cast<uint32_t>(touchHeight));
}

}  // namespace port
