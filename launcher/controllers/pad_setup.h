// The set-up of a controller on the Controllers page, and what it leaves: the wizard's steps have a
// time, its keys, and an end.
#pragma once

#include <SDL3/SDL_events.h>
#include <memory>
#include <string>

#include "launcher/controllers/pad_capture.h"
#include "launcher/core/pad_mapping.h"

class App;

namespace launcher {

class PadSetup {
  public:
    explicit PadSetup(App& app);

    void begin(SDL_JoystickID id);
    void skip();
    void cancel();
    // Back to the layout that there would be if the player hadn't made one.
    void reset(SDL_JoystickID id);

    // Whether this controller is being set up; 0 is any.
    bool active(SDL_JoystickID id = 0) const;
    const PadCapture& capture() const { return current; }
    bool saved(SDL_JoystickID id) const { return mappings.has(id); }
    // What came of the last one, if it was this controller's; in English.
    std::string message(SDL_JoystickID id) const { return id == last ? result : ""; }

    // Once a frame. Without its row on the page it is cancelled.
    void follow(bool shown);
    bool consume(const SDL_Event& event);

  private:
    void went_on();
    void finish();
    void end(const std::string& message);

    struct Close {
        void operator()(SDL_Joystick* joystick) const { SDL_CloseJoystick(joystick); }
    };

    App& app;
    SavedPadMappings mappings;
    std::unique_ptr<SDL_Joystick, Close> joystick;  // While its set-up goes on.
    PadCapture current;
    Uint64 asked = 0;  // When the step began, by SDL_GetTicks.
    SDL_JoystickID last = 0;
    std::string result;
};

}  // namespace launcher
