#include "launcher/window/window_size.h"

#include <algorithm>

namespace launcher {
namespace {

SDL_Point Scaled(SDL_Point size, float factor) {
    return {static_cast<int>(static_cast<float>(size.x) * factor),
            static_cast<int>(static_cast<float>(size.y) * factor)};
}

SDL_Point Limited(SDL_Point size, SDL_Point room) {
    return {std::min(size.x, room.x), std::min(size.y, room.y)};
}

}  // namespace

WindowSize window_size(SDL_Point wanted, bool may_grow, float scale,
                       std::optional<SDL_Point> room) {
    constexpr SDL_Point kMinimum = {600, 400};
    constexpr float kShareOfRoom = 0.75f;
    const SDL_Point minimum = Scaled(kMinimum, scale);
    SDL_Point window = Scaled(wanted, scale);
    if (!room) return {window, minimum};
    if (may_grow) {
        const float growth =
            kShareOfRoom * std::min(static_cast<float>(room->x) / static_cast<float>(window.x),
                                    static_cast<float>(room->y) / static_cast<float>(window.y));
        window = Scaled(window, std::max(growth, 1.0f));
    }
    return {Limited(window, *room), Limited(minimum, *room)};
}

}  // namespace launcher
