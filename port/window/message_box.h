// A message that the player has to close.
#pragma once

#include <string>

struct SDL_Window;

namespace port {

void ShowMessageBox(SDL_Window* window, const std::string& title, const std::string& text,
                    bool warning);

}  // namespace port
