// Native code that stands in for a routine of the game, or looks on where one is entered.
#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <filesystem>
#include <string_view>

namespace trevask {

struct Guest;

// In place of a fingerprint: the routine is known by its shape,
inline constexpr uint64_t kByShape = 0;
// or, where only its beginning is known, by others of the game that stand in their places.
inline constexpr uint64_t kByOthers = 1;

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

// The check mask of these registers and T.
template <typename... Numbers>
constexpr uint32_t Unread(Numbers... registers) {
    constexpr uint32_t kT = 1u << 16;
    return (kT | ... | (1u << registers));
}

// Fingerprints for the lifts registered from now on that have none, should a routine's shape fail:
// a line "name = 16 hexadecimal digits" for each, and one more for each disc that has it in another
// form. The code itself stands on the player's disc alone.
void SetFingerprints(std::string_view table);
// Makes that table anew, from the code that stands in the guest's memory now.
bool WriteFingerprints(const std::filesystem::path& path);

// Takes copies, one for each fingerprint. They are used from the next Attach on.
void RegisterLifts(const Lift* lifts, size_t count);
// In the order of registration; they stay where they are.
const std::deque<Lift>& RegisteredLifts();

// 64-bit FNV-1a.
uint64_t LiftHash(const uint8_t* bytes, size_t count);

}  // namespace trevask
