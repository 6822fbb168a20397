// Whose keys and buttons are shown and changed: every game's, or those of one that has its own.
#pragma once

#include <cstddef>

namespace launcher {

class GameControls;
class GameList;

// `game` is GameControls::kEveryGame at first. True when the player changed something.
bool layout_card(const GameList& list, GameControls& controls, size_t& game, float width);

}  // namespace launcher
