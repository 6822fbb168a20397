// What the games are controlled with: the keys and buttons, and which gamepad is whose. All games
// have the same, unless the player gives one keys and buttons of its own; then its inputs also go
// by the names that it has for them.
#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <vector>

#include "common/control_bindings.h"
#include "common/pad_players.h"

class App;

namespace launcher {

struct Slot;

class GameControls {
  public:
    // A game that is new gets what the others have. `inputs` are those that all games have in
    // common; null: those of the first game.
    explicit GameControls(App& app, const ostrel::BindTable* inputs = nullptr);

    // In place of a game: all that have no layout of their own.
    static constexpr size_t kEveryGame = static_cast<size_t>(-1);

    // A table without players has no inputs either.
    const ostrel::BindTable& table(size_t game) const;
    ostrel::Bindings bindings(size_t game) const;
    void change(size_t game, const std::function<void(ostrel::Bindings&)>& change);

    bool can_own_layout(size_t game) const;
    bool own_layout(size_t game) const { return own[game]; }
    // It begins as every game's, as far as the inputs are the same. A game whose settings can't be
    // written keeps what it has.
    void set_own_layout(size_t game, bool on);

    ostrel::PadChoices pad_players() const;
    void choose_pad_player(const std::string& pad, int player);

    // What its player changed in the game's menu holds for the others, too.
    void game_ended(const Slot& ended);

  private:
    void save_kept();

    App& app;
    const ostrel::BindTable* const inputs;
    std::vector<bool> own;  // As the launcher's settings say, for each game.
    // Every game's. When no game has them any more, they are in the launcher's settings.
    ostrel::Bindings kept;
};

}  // namespace launcher
