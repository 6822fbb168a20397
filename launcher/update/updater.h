// Finds new releases of the launcher and puts them in its place.
#pragma once

#include <cstdint>
#include <string>

namespace launcher {

class Updater {
  public:
    enum class State : uint8_t {
        Idle,
        Checking,
        UpToDate,
        Available,
        NotUpdatable,  // There is a new release, but this copy can't be renewed.
        Installing,
        Installed,
        Failed,
    };

    struct Status {
        State state = State::Idle;
        std::string version = "";  // The newest release's.
        std::string text = "";     // For the player, in English.
        std::string page = "";     // The address of the release's page; may be empty.
        double progress = 0;       // Of the install, from 0 to 1.
    };
};

}  // namespace launcher
