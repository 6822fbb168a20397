// Adding the game to the player's Steam library, which works nowhere that this launcher runs.
#pragma once

#include <string>

namespace launcher {

inline bool can_add_to_steam() { return false; }

// `message` says why not.
inline bool add_to_steam(std::string& message) {
    message = "Adding to Steam from here works on Linux and Steam Deck.";
    return false;
}

}  // namespace launcher
