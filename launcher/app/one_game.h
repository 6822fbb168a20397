// The launcher of a single game.
#pragma once

#include <memory>

#include "launcher/app/lineup.h"

namespace launcher {

std::unique_ptr<Lineup> one_game(App& app);

}  // namespace launcher
