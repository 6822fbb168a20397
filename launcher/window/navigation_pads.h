#pragma once

#include <SDL3/SDL_gamepad.h>
#include <memory>
#include <vector>

namespace launcher {

// Which gamepads move the focus: all of them, save the one that is being tried out.
class NavigationPads {
  public:
    // Once a frame; 0 excludes none.
    void update(SDL_JoystickID excluded);

  private:
    struct Close {
        void operator()(SDL_Gamepad* pad) const { SDL_CloseGamepad(pad); }
    };

    SDL_JoystickID excluded = 0;
    int count = -1;
    // Dear ImGui reads these until it is given others.
    std::vector<std::unique_ptr<SDL_Gamepad, Close>> pads;
};

}  // namespace launcher
