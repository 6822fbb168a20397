// The band across the window's top: the game's name, a tab for each page, and what ends it all.
#pragma once

class App;

namespace launcher {

inline constexpr float kTopBarHeight = 64;

void top_bar(App& app, float width);

}  // namespace launcher
