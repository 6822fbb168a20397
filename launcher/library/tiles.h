// Which tiles the library's grid has, for which version of a game each one stands, and their order.
#pragma once

#include <chrono>
#include <filesystem>
#include <string>
#include <unordered_map>
#include <vector>

#include "launcher/library/collection.h"
#include "launcher/library/game_list.h"

namespace launcher {

// What the player looks for; forgotten with the launcher's end.
struct TileFilter {
    std::string search = "";
    std::string series = "";  // Empty for all.
    bool favorites = false;
    bool has_mods = false;
};
// In place of a series: the games of none that is listed.
inline const std::string kOtherSeries = "\1other";

class Tiles {
  public:
    Tiles(const GameList& list, ostrel::Ini& ini, const Collection& collection);

    // Whether versions and mods share the tile of the game that they are made from.
    bool fold_versions() const;
    // Those of a game that are shown.
    Games versions_of(size_t game) const;
    // The one that a shared tile stands for: what the search found, until the player chooses one.
    size_t choice(size_t game) const;
    void choose(size_t version);

    // Empty for the last screen of the last run, "title" or "cover".
    std::string pictures() const;

    // Empty for the order of the list, "name" or "played".
    std::string sort() const;
    bool descending() const;

    // Before any filter there may be no game to show at all.
    bool any() const { return !candidates().empty(); }
    Games found(const TileFilter& filter);

    // Those with several games, in the list's order.
    std::vector<std::string> series() const;

  private:
    using Time = std::filesystem::file_time_type;

    Games candidates() const;
    bool passes(size_t game, const TileFilter& filter, const std::vector<std::string>& series);
    bool matches(size_t game, const std::string& search) const;
    void sort_tiles(Games& tiles);
    void look_at_runs();
    Time last_played(const Games& tiles) const;

    const GameList& list;
    ostrel::Ini& ini;
    const Collection& collection;

    std::string searched;
    std::unordered_map<size_t, size_t> matched;  // By that search, of a game's versions.
    std::vector<Time> played;                    // The least time for a game that never was.
    std::chrono::steady_clock::time_point looked;
};

}  // namespace launcher
