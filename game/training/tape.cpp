#include "game/training/tape.h"

#include <cstdlib>

namespace kr::training {

Tape g_tape;

void LoadTape() {
    g_tape = {};
    const char* const text = std::getenv("KR_TAPE");
    if (!text) return;
    for (const char* at = text; at[0] != '\0' && at[1] != '\0' && !g_tape.Full(); at += 2) {
        const char pair[] = {at[0], at[1], '\0'};
        g_tape.Add(static_cast<uint8_t>(std::strtoul(pair, nullptr, 16)));
    }
}

}  // namespace kr::training
