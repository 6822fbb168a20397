// What stands beside the library's tiles: the game that is chosen there, with all that most players
// want of it.
#pragma once

#include <cstddef>

class App;

namespace launcher {

class Library;

class GamePane {
  public:
    GamePane(App& app, Library& library) : app(app), library(library) {}

    // In a window of its own, which it fills. Returns the game to be chosen in the grid from now
    // on.
    size_t draw(size_t game, float width);
    // The first button is to take the focus.
    void take_focus() { focus_wanted = true; }

  private:
    void draw_facts(size_t game, float width) const;
    void draw_versions(size_t game, float width);
    size_t draw_mods(size_t game, float width) const;
    void draw_file(size_t game, float width);
    void draw_buttons(size_t game, float width);
    void draw_own_settings(size_t game, float width);
    void draw_shared_settings(size_t game, float width);
    void draw_cover_row(size_t game, float width);
    void focus_first();

    App& app;
    Library& library;
    bool focus_wanted = false;
};

}  // namespace launcher
