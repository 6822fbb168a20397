// The 68000 that runs the sound driver.
#pragma once

#include <cstdint>

#include "runtime/sound/m68k_bus.h"

namespace trevask {
struct Archive;
}

namespace trevask::sound {

class M68K {
  public:
    explicit M68K(M68KBus& board) : bus(board) {}

    void Reset(bool hard);
    uint32_t Step();
    void Serialize(Archive& archive);

    uint32_t D[8] = {};
    uint32_t A[8] = {};    // A[7] is the active stack pointer,
    uint32_t otherSP = 0;  // and this the one of the other mode.
    uint32_t PC = 0;
    uint8_t C = 0, V = 0, Z = 0, N = 0, X = 0;
    uint8_t S = 1;
    uint8_t T = 0;
    uint8_t mask = 7;
    uint8_t stopped = 0;
    M68KBus& bus;
    uint8_t pendingLevel = 0;
    uint32_t cycles = 0;
};

}  // namespace trevask::sound
