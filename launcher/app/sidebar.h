// The band down the window's left: the launcher's pages and, of several games, a row for each one
// that can be played. Games are dragged into the player's own order there.
#pragma once

#include <cstddef>
#include <imgui.h>
#include <optional>
#include <utility>
#include <vector>

class App;

namespace launcher {

class Sidebar {
  public:
    explicit Sidebar(App& app) : app(app) {}

    // From the window's corner down. Returns its width.
    float draw(ImVec2 window);

  private:
    // Rows that can change places: single games and series, or the games of one series.
    struct Place {
        size_t game;
        bool inside;  // A series.
        float top;
    };

    void draw_title(float width) const;
    void draw_pages(float width);
    void draw_games(float width);
    void draw_row(size_t index, float width);
    void press_row(size_t index, bool on_chevron);
    void drag();
    void reveal(float top);
    void draw_ending(float width);
    float ending_height() const;

    App& app;
    std::vector<Place> places;        // Of this frame.
    std::optional<size_t> dragged;    // Among them.
    bool was_dragged = false;         // The mouse button isn't a press when it is let go.
    std::pair<int, size_t> revealed;  // The page and the number of rows.
};

}  // namespace launcher
