// The player's disc: which it is, and whether it is the game.
#pragma once

#include <cstddef>

class App;

namespace launcher {

void file_card(App& app, size_t slot, float width);

}  // namespace launcher
