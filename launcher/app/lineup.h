// Which games a launcher has, and all that this changes about it. For one game that is `one_game`;
// what several need beside lies in launcher/library. Everything else asks here.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "launcher/app/page.h"
#include "launcher/core/game_arguments.h"

class App;

namespace launcher {

// A page behind those that have tabs: that of a game or of a series, and its row in the sidebar.
struct GameRow {
    size_t game;          // Of a series, its first one.
    bool header = false;  // It stands for the series.
    bool nested = false;
    bool mod = false;
    // A game that can't be played has no row in the list, but its page may be open.
    bool listed = true;
};

// What may start as the launcher opens, as its settings offer it. Texts are in English.
struct StartSetting {
    struct Choice {
        std::string value, label;
        Games games;  // One of them starts.
    };
    const char *title, *text;
    std::vector<Choice> choices;
};

class Lineup {
  public:
    // To the games' web site, at the window's edge.
    struct Link {
        const char* id;
        std::string address, label;
    };

    Lineup(std::string title, bool several, std::vector<Link> links = {})
        : title(std::move(title)), several(several), links(std::move(links)) {}
    virtual ~Lineup() = default;

    const std::string title;  // The launcher's.
    // Texts tell a game by its title, and while it runs the player goes on to the next one.
    const bool several;
    const std::vector<Link> links;

    // The launcher's own in their order, then those of `game_rows`.
    virtual std::vector<std::unique_ptr<Page>> make_pages() = 0;
    virtual StartSetting start_setting() const = 0;
    virtual void take_dropped(const std::string& file) = 0;
    // False while a key script has to wait.
    virtual bool ready_for_keys() const = 0;

    // The rest is for several games.

    // Once a frame, before anything is drawn.
    virtual void follow() {}
    // As of this frame.
    virtual std::span<const GameRow> game_rows() const { return {}; }
    // In the sidebar, below the launcher's own pages.
    virtual void draw_rows(float /*width*/) {}
    // The page that the command line asks for.
    virtual void open_page(const std::string& /*name*/) {}
    // Something goes on in the background that is to be watched.
    virtual bool busy() const { return false; }
    // The games that something in the background is at work on: they can't start.
    virtual Games at_work() const { return {}; }
    // Returns the code to be told, which is 0 when the game ended so that the next one begins.
    virtual int game_ended(const Slot& /*slot*/, int code) { return code; }
};

}  // namespace launcher
