#pragma once

class App;

namespace launcher {

// The collection's tools and documents; nothing where there are none.
void tools_card(App& app, float width);

}  // namespace launcher
