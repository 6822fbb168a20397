// Which games of a collection there are to see and in which order: the player's own, or by name or
// date, a series together and mods behind the game that they change. All of it is worked out from
// the games and the settings; the settings keep names, not places.
//
// A game is named by its index among all games.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "common/settings_file.h"
#include "launcher/core/game_arguments.h"

namespace launcher {

class GameList {
  public:
    // What changes of a game while the launcher runs.
    struct State {
        bool has_program = false;
        bool has_file = false;
        bool checking = false;
        bool refused = false;  // Its file isn't the game.
    };
    using Look = std::function<State(size_t game)>;

    // The games and the settings have to outlive it.
    GameList(std::vector<const Target*> games, ostrel::Ini& ini, Look look);

    // Once a frame: looks at all games, and reads the filters.
    void follow();

    size_t size() const { return games.size(); }
    const Target& target(size_t game) const { return *games[game]; }
    const State& state(size_t game) const { return states[game]; }
    bool playable(size_t game) const;
    // Its program is there, too, and the filters leave it in.
    bool set_up(size_t game) const;

    // The player's filters. Boards are only there to choose from when there are several.
    std::vector<std::string> hardwares() const;
    const std::string& hardware_chosen() const { return hardware; }
    void choose_hardware(const std::string& board);
    bool installed_only() const { return only_installed; }
    void set_installed_only(bool on);
    bool on_hardware(size_t game) const;
    bool shown(size_t game) const;

    // Every game once, in the order in which games are listed.
    const Games& order() const { return sequence; }
    void load_order();
    // Empty for the player's own order, "name" or "released".
    std::string sort_by() const;
    void choose_sort(const std::string& key);
    // Of those, the ones that can be played.
    Games titled() const;

    // The game that this is a mod or a version of; none when there is no such game, or when that
    // is one itself.
    static constexpr size_t kNone = static_cast<size_t>(-1);
    size_t mod_base(size_t game) const { return bases[game]; }
    // The title without the words that a mod or a version has in common with its base's.
    std::string short_name(size_t game) const;
    // In the order of the list, shown or not.
    const Games& changed_from(size_t game) const { return changed[game]; }
    // Those under a base that can be played, which can be played themselves.
    Games mods_of(size_t game) const;

    // The games that can be played without the mods under them, those of a series together.
    std::vector<Games> units() const;
    // That of a game's series; none when no game of it can be played.
    size_t series_unit(size_t game) const;
    // A game moves within its series, or with all that belongs to it among the others.
    void move_game(size_t game, int place);
    void move_unit(size_t unit, int place);

    // Of a game and all that is made from it.
    bool favorite(size_t game) const;
    void set_favorite(size_t game, bool on);

  private:
    void read_filters();
    void group_order();
    void reorder(const std::vector<Games>& units);
    const std::string& favorite_id(size_t game) const;

    const std::vector<const Target*> games;
    ostrel::Ini& ini;
    const Look look;

    Games bases;
    std::vector<Games> changed;
    Games sequence;

    // As of this frame.
    std::vector<State> states;
    std::string hardware;
    bool only_installed = false;
    std::unordered_set<std::string> favorites;
};

// Whether a title comes before another one.
bool title_before(const Target& a, const Target& b);
// The parts of a text between blanks.
std::vector<std::string> words(std::string_view text);

}  // namespace launcher
