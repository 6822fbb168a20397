#include <utility>

#include "runtime/game_registry.h"

namespace trevask {
namespace {

// All that is particular to this game enters the runtime here.
void Register(Game&) {}

}  // namespace

Game& RegisterGame() {
    static bool registered = false;
    if (!std::exchange(registered, true)) Register(TheGame());
    return TheGame();
}

}  // namespace trevask
