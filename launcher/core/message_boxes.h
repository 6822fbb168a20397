// Boxes for what the player must know while there is no window to show it in.
#pragma once

#include <SDL3/SDL_messagebox.h>
#include <optional>
#include <span>
#include <string>

namespace launcher {

// Also writes to standard error, in English; the box shows the text's translation.
void show_message(SDL_MessageBoxFlags kind, const std::string& title, const std::string& text);

// The id of the button pressed, or nothing when the box can't be shown. Nothing is translated.
std::optional<int> ask(SDL_MessageBoxFlags kind, const std::string& title, const std::string& text,
                       std::span<const SDL_MessageBoxButtonData> buttons);

}  // namespace launcher
