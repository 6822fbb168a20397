#pragma once

#include <SDL3/SDL_rect.h>
#include <optional>

namespace launcher {

struct WindowSize {
    SDL_Point window, minimum;
};

// The scale is the screen's, and so is the room that it leaves to windows, if it is known. A window
// that may grow fills three quarters of it.
WindowSize window_size(SDL_Point wanted, bool may_grow, float scale, std::optional<SDL_Point> room);

}  // namespace launcher
