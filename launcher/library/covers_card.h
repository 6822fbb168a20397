#pragma once

class App;

namespace launcher {

class Library;

// The player's own covers, and the download of others.
void covers_card(App& app, Library& library, float width);

}  // namespace launcher
