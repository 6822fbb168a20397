#pragma once

class App;

namespace launcher {

// The player's own covers, and the download of others.
void covers_card(App& app, float width);

}  // namespace launcher
