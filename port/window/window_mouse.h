// The mouse in the window: its own events apart from those that a touch brings about, and its
// cursor.
#pragma once

#include <SDL3/SDL_events.h>
#include <SDL3/SDL_timer.h>
#include <cstdint>
#include <vector>

namespace port {

// SDL makes a mouse's event of each touch, too.
bool IsTouchAsMouse(const SDL_Event& event);

class WindowMouse {
  public:
    // False when the event may act now. Others may be a touch's, and wait for the next pass, in
    // which TakeDue gives those that were the mouse's.
    bool Keeps(const SDL_Event& event);
    std::vector<SDL_Event> TakeDue();

    // Once a pass: the cursor is seen until the mouse has rested for a while, unless it is no use.
    void ShowCursor(bool useful);
    void Moved() { moved = SDL_GetTicksNS(); }

  private:
    std::vector<SDL_Event> events, newEvents;
    bool touched = false;  // In this pass.
    uint64_t moved = 0;
    bool cursorShown = true;
};

}  // namespace port
