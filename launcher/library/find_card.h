#pragma once

class App;

namespace launcher {

// Where the player shows the launcher a folder with their games.
void find_card(App& app, float width);

}  // namespace launcher
