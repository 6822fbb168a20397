// The launcher's own command line.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace launcher {

struct CommandLine {
    bool play = false;  // The game alone, without the launcher's window.
    std::string game;
    std::vector<std::string> game_arguments;

    // A picture of the window, and the keys pressed before it is taken.
    std::string screenshot;
    std::optional<std::string> keys;
    std::string page;
    int width = 980, height = 660;
    bool has_size = false;
};

// What isn't known is passed over.
CommandLine read_command_line(const std::vector<std::string>& arguments);

}  // namespace launcher
