// The bar across the window's top: the game's name, a tab for each page, and links or a button that
// shuts down the computer. In full screen it also has a button that closes the launcher.
#pragma once

#include <imgui.h>

class App;

namespace launcher {

inline constexpr float kTopBarHeight = 64;

void top_bar(App& app, float width);
// The game's icon, 40 by 40. False when it has none.
bool draw_icon(const App& app, ImVec2 centre);

}  // namespace launcher
