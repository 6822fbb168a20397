// The game that the launcher starts by itself as it opens, if the player wants that.
#pragma once

#include <SDL3/SDL_stdinc.h>
#include <cstddef>
#include <optional>

class App;

namespace launcher {

// The setting's values beside a game's id, where there are several.
inline constexpr char kRandomGame[] = "*random", kRandomFavorite[] = "*favorite";

class GameAtStart {
  public:
    void set_pending() { pending = true; }
    // Every frame: its disc may still be checked. Gives up after a while.
    void step(App& app);

  private:
    // None while it isn't known yet which can be played.
    std::optional<size_t> choose(const App& app) const;

    bool pending = false;
    std::optional<Uint64> since;
};

}  // namespace launcher
