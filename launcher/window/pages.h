#pragma once

#include <SDL3/SDL_events.h>
#include <string>

namespace launcher {

// What the window shows: one page at a time, drawn anew for every frame.
class Pages {
  public:
    virtual ~Pages() = default;

    virtual void frame() = 0;
    virtual int page_count() const = 0;
    // The page that the command line asks for; one that isn't there changes nothing.
    virtual void set_page(const std::string& /*name*/) {}

    // Sees each event first. True when it is used up.
    virtual bool consume(const SDL_Event& /*event*/) { return false; }
    // The window has come before a person.
    virtual void set_interactive() {}
    // In place of a frame, while there is nothing to be seen.
    virtual void minimized() {}

    // Something goes on in the background that is to be watched.
    virtual bool busy() const { return false; }
    // A key script may go on.
    virtual bool ready_for_keys() const { return !busy(); }
    // Keys and gamepads have another use than to move the focus.
    virtual bool navigation_paused() const { return false; }

    int page_index = 0;
    // The gamepad that is tried out, and therefore doesn't move the focus; 0 for none.
    SDL_JoystickID pad_test_joystick = 0;
};

}  // namespace launcher
