// What the player reads for a gamepad's input.
#pragma once

#include <SDL3/SDL_gamepad.h>
#include <string>

#include "common/control_bindings.h"

namespace launcher {

// As that type of gamepad has it written on its buttons; translated.
std::string pad_input_name(ostrel::PadInput input, SDL_GamepadType type);

}  // namespace launcher
