// One run of a game, from its folders and logs to the program's start.
#pragma once

#include <string>
#include <vector>

#include "launcher/core/game_arguments.h"

namespace launcher {

// Whether the game runs, whoever started it: it may outlive its launcher. A second one couldn't
// save.
bool game_runs(const Target& target);

// `extra` follows the arguments that the settings give, `games` are those that the launcher serves.
// On failure `error` says why, and of a game that runs what the player has to know.
bool start_game(GameProcess& process, const ostrel::Ini& ini, const Target& target,
                const std::vector<std::string>& extra, std::string& error,
                const std::vector<Target>& games = all_launches());

}  // namespace launcher
