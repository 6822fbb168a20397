// All that a launcher of several games has beside what every launcher does, in one place. App has
// one of these when its maker gave it a collection.
#pragma once

#include "launcher/collection/shared_features.h"
#include "launcher/library/collection.h"
#include "launcher/library/covers.h"
#include "launcher/library/game_list.h"
#include "launcher/library/game_rounds.h"
#include "launcher/library/game_rows.h"
#include "launcher/library/game_search.h"
#include "launcher/library/saved_things.h"
#include "launcher/library/tile_pictures.h"
#include "launcher/library/tiles.h"
#include "launcher/library/tool_run.h"

class App;

namespace launcher {

struct Slot;

class Library {
  public:
    Library(App& app, const Collection& collection);

    // Once a frame, before anything is drawn.
    void follow();
    void game_ended(const Slot& slot, int code);
    // A game may end so that the next one begins; that is no failure.
    bool hands_over(int code) const;
    // Something goes on that is to be watched.
    bool busy() const { return search.running() || pictures.loading(); }
    // For the files of games that have none.
    void look_in(const std::filesystem::path& folder);
    // Those that are missing, or all of them again.
    void download_covers(bool again);

    const Collection& collection;
    GameList list;
    GameRows rows;
    SharedFeatures features;
    Tiles tiles;
    TilePictures pictures;
    GameSearch search;
    std::string search_result;  // What the last search found; translated.

    size_t selection = list.order().front();  // The game whose tile is chosen.
    bool tile_wanted = false;                 // That tile is to take the focus.

    Covers covers;
    ToolRun tools;
    GameRounds rounds;
    SavedThings saved;

  private:
    void follow_covers();

    App& app;
    bool covers_asked = false;  // Once each time that the launcher opens.
    int covers_seen = 0;
};

}  // namespace launcher
