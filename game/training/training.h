// What the fight's own routines call in every frame of a fight, in training or not.
#pragma once

#include <cstdint>

namespace trevask {
struct Guest;
}

namespace kr::training {

// The buttons that the player's fighter gets in place of those of his pad, or -1.
int Input(int player, uint8_t pad);
// The game has taken these buttons. A fighter who faces the other way has them flipped.
void InputSeen(int player, uint8_t input, bool flip);
// The player has lost so much of his gauge.
void Damage(int player, int damage);
// Both fighters have moved, unless the fight is held.
void Frame(trevask::Guest& guest, bool paused);

}  // namespace kr::training
