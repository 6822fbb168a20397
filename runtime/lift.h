// Native code that stands in for a routine of the game, or looks on where one is entered.
#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>

namespace trevask {

struct Guest;

struct Lift {
    const char* name;
    uint32_t address;      // Of the routine's first instruction.
    uint32_t length;       // Of its code, in bytes.
    uint64_t fingerprint;  // LiftHash of that code; the lift is used only while it stands there.
    // True when it has done the routine's work and set PC as the routine would have. Otherwise the
    // game's own routine runs, and the processor must be as it was found.
    bool (*function)(Guest& guest);
    uint32_t rewrite;    // 1: does the routine's own work. 0: a hook.
    uint32_t checkMask;  // What no caller reads: bit n for Rn, bit 16 for T.
};

// Takes copies. They are used from the next Attach on.
void RegisterLifts(const Lift* lifts, size_t count);
// In the order of registration; they stay where they are.
const std::deque<Lift>& RegisteredLifts();

// 64-bit FNV-1a.
uint64_t LiftHash(const uint8_t* bytes, size_t count);

}  // namespace trevask
