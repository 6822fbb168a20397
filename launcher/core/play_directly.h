// The game without the launcher's window, for shortcuts that lead straight into it.
#pragma once

#include <string>
#include <vector>

namespace launcher {

// Runs the game of that id, or the first one, to its end and does what the launcher does after a
// run. Gives the launcher's exit status: 0, 1 when the game could not start, or the game's own.
int play_directly(const std::string& game, const std::vector<std::string>& extra);

}  // namespace launcher
