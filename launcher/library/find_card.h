#pragma once

class App;

namespace launcher {

class Library;

// Where the player shows the launcher a folder with their games.
void find_card(App& app, Library& library, float width);

}  // namespace launcher
