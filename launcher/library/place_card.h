// Where a game or a series stands among the others in the sidebar, and the buttons that move it.
#pragma once

#include <cstddef>

namespace launcher {

class GameList;

// Nothing is drawn for what can't be moved: a mod under its game, or the only one there is.
void game_place_card(GameList& list, size_t game, float width);
void series_place_card(GameList& list, size_t game, float width);

}  // namespace launcher
