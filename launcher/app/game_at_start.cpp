#include "launcher/app/game_at_start.h"

#include <SDL3/SDL_timer.h>

#include "launcher/app/app.h"

namespace launcher {

void GameAtStart::step(App& app) {
    constexpr Uint64 kPatience = 15'000;  // ms
    if (!pending || !app.interactive()) return;
    if (!since) since = SDL_GetTicks();
    if (app.ini.get("launcher", "start_game") != "1" || SDL_GetTicks() - *since > kPatience) {
        pending = false;
        return;
    }
    const App::Slot& slot = *app.slots.back();
    if (!slot.disc.playable() || !slot.has_program() || app.any_running()) return;
    pending = false;
    app.play(app.slots.size() - 1, {}, true);
}

}  // namespace launcher
