// The games' rows in the sidebar. They are dragged into the player's own order there.
#pragma once

#include <cstddef>
#include <optional>
#include <utility>
#include <vector>

class App;

namespace launcher {

class Library;

class SidebarRows {
  public:
    SidebarRows(App& app, Library& library) : app(app), library(library) {}

    // At the cursor; `width` is in pixels.
    void draw(float width);

  private:
    // Rows that can change places: single games and series, or the games of one series.
    struct Place {
        size_t game;
        bool inside;  // A series.
        float top;
    };

    void draw_row(size_t index, float width);
    void press_row(size_t index, bool on_chevron);
    void drag();
    void reveal(float top);

    App& app;
    Library& library;
    std::vector<Place> places;        // Of this frame.
    std::optional<size_t> dragged;    // Among them.
    bool was_dragged = false;         // The mouse button isn't a press when it is let go.
    std::pair<int, size_t> revealed;  // The page and the number of rows.
};

}  // namespace launcher
