#pragma once

class App;

namespace launcher {

class Library;

// The collection's tools and documents; nothing where there are none.
void tools_card(App& app, Library& library, float width);

}  // namespace launcher
