// Directions that are held repeat, slowly at first.
#pragma once

#include <cstdint>

namespace ostrel {

struct MenuRepeat {
    uint32_t held = 0;     // In the last frame.
    uint32_t pressed = 0;  // Of the directions held, those that weren't when the menu opened.
    int frames = 0;        // For which the same has been held.

    // Once a frame with the buttons held now: those that act in this frame.
    uint32_t Step(uint32_t nowHeld);
};

}  // namespace ostrel
