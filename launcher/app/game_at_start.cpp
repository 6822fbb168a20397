#include "launcher/app/game_at_start.h"

#include <SDL3/SDL_timer.h>
#include <algorithm>
#include <random>

#include "launcher/app/app.h"
#include "launcher/library/library.h"

namespace launcher {
namespace {

constexpr char kTheGame[] = "1";

// The setting names a game that there is, or leaves it to chance.
bool Names(const App& app, const std::string& value) {
    if (app.library == nullptr) return value == kTheGame;
    return value == kRandomGame || value == kRandomFavorite ||
           std::ranges::any_of(app.slots,
                               [&](const auto& slot) { return slot->target.id == value; });
}

}  // namespace

void GameAtStart::step(App& app) {
    constexpr Uint64 kPatience = 15'000;  // ms
    if (!pending || !app.interactive()) return;
    if (!since) since = SDL_GetTicks();
    if (!Names(app, app.ini.get("launcher", "start_game")) || SDL_GetTicks() - *since > kPatience) {
        pending = false;
        return;
    }
    const std::optional<size_t> game = choose(app);
    if (!game || !app.slots[*game]->disc.playable() || !app.slots[*game]->has_program()) return;
    if (app.any_running()) return;
    pending = false;
    app.play(*game, {}, true);
}

std::optional<size_t> GameAtStart::choose(const App& app) const {
    if (app.library == nullptr) return app.slots.size() - 1;
    const std::string value = app.ini.get("launcher", "start_game");
    const auto named =
        std::ranges::find_if(app.slots, [&](const auto& slot) { return slot->target.id == value; });
    if (named != app.slots.end()) return static_cast<size_t>(named - app.slots.begin());
    if (std::ranges::any_of(app.slots, [](const auto& slot) { return slot->disc.checking(); })) {
        return std::nullopt;
    }
    const GameList& list = app.library->list;
    Games games;
    for (size_t game = 0; game < list.size(); ++game) {
        if (list.state(game).has_program && list.playable(game)) games.push_back(game);
    }
    Games starred = games;
    std::erase_if(starred, [&](size_t game) { return !list.favorite(game); });
    if (value == kRandomFavorite && !starred.empty()) games = starred;
    if (games.empty()) return std::nullopt;
    std::random_device random;
    return games[std::uniform_int_distribution<size_t>(0, games.size() - 1)(random)];
}

}  // namespace launcher
