// The cheats as features; the rewritten fight and round routines ask for them.
#include "game/modules.h"
#include "runtime/game_registry.h"

namespace trevask {

void RegisterCheats() {
    Game& game = TheGame();
    const Feature features[] = {
        {"no_damage", "Cheats", "No damage", "Player 1's gauge does not go down."},
        {"no_damage_2", "Cheats", "No damage, player 2",
         "Player 2's gauge does not go down (the opponent's, in arcade mode)."},
        {"one_hit", "Cheats", "One-hit knockouts",
         "Player 2 (the opponent, in arcade mode) goes down with the first hit."},
        {"infinite_time", "Cheats", "Infinite time", "The round's clock stands still."},
        {"unlock_all", "Cheats", "Unlock everything",
         "The hidden characters (and Dezeduva, when he is in), Extra Options, big heads and the "
         "wall display, without playing for them. Your own save is kept as it is: turned off, the "
         "game has what you have unlocked. From the next start or reset."},
        {"quick_rounds", "Game", "Quick rounds",
         "The waits before a round, after it and while the winner is shown are cut short."},
    };
    game.features.insert(game.features.end(), std::begin(features), std::end(features));

    game.unlockFeature = "unlock_all";
    game.savePatches = {
        {.offset = 0x80, .byteCount = 2, .add = false, .value = 0x8500, .feature = ""},
        {.offset = 0x80, .byteCount = 2, .add = false, .value = 0x0200, .feature = "dezeduva"},
        {.offset = 0xE0, .byteCount = 1, .add = true, .value = 1, .feature = ""},
        {.offset = 0x48, .byteCount = 4, .add = true, .value = 200, .feature = ""},
        {.offset = 0xAF0, .byteCount = 2, .add = true, .value = 301, .feature = ""},
    };
}

}  // namespace trevask
