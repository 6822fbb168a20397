// Files dropped on the window, of which one is the game's: a disc often comes as several.
#pragma once

#include <SDL3/SDL_events.h>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace launcher {

class DroppedFiles {
  public:
    // True when the event is part of a drop.
    bool consume(const SDL_Event& event);
    // Once the drop is complete: of its files the first that the pattern names, or else the first.
    std::optional<std::string> take(std::string_view pattern);

  private:
    std::vector<std::string> files;
    bool complete = false;
};

}  // namespace launcher
