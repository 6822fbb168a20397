// The two drawers above the library's grid: news of the launcher, and all that finds, sorts and
// sizes the tiles.
#pragma once

#include <array>

#include "launcher/library/tiles.h"

class App;

namespace launcher {

class ChipRows;
class Library;

class FilterDrawer {
  public:
    FilterDrawer(App& app, Library& library) : app(app), library(library) {}

    // At the cursor, which is below it afterwards.
    void draw(float width);

    TileFilter filter;

  private:
    void draw_filter(ChipRows& rows, float width);
    void draw_switches(ChipRows& rows);
    void draw_hardware(ChipRows& rows);
    void draw_series(ChipRows& rows);
    void draw_sort(ChipRows& rows);
    void draw_pictures(ChipRows& rows);
    void draw_sizes(ChipRows& rows);
    bool active() const;
    void reset();

    App& app;
    Library& library;
    std::array<char, 96> search = {};
    bool update_open = false, filter_open = false;
};

}  // namespace launcher
