// All that a launcher of several games has beside what every launcher does, in one place. App has
// one of these when its maker gave it a collection.
#pragma once

#include "launcher/library/collection.h"
#include "launcher/library/game_list.h"
#include "launcher/library/game_search.h"
#include "launcher/library/tile_pictures.h"
#include "launcher/library/tiles.h"

class App;

namespace launcher {

class Library {
  public:
    Library(App& app, const Collection& collection);

    // Once a frame, before anything is drawn.
    void follow();
    // Something goes on that is to be watched.
    bool busy() const { return search.running() || pictures.loading(); }
    // For the files of games that have none.
    void look_in(const std::filesystem::path& folder);

    const Collection& collection;
    GameList list;
    Tiles tiles;
    TilePictures pictures;
    GameSearch search;
    std::string search_result;  // What the last search found; translated.

  private:
    App& app;
};

}  // namespace launcher
