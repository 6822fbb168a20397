// TREVASK_PER_CHECK: the chip answers the peripheral library instead of the hook, and every answer
// is compared with what the hook would have given.
#pragma once

#include <array>
#include <cstdint>

#include "runtime/guest.h"

namespace trevask::shared {

// The library's variables, found through the constants of the routine that the processor stands on.
struct PadLibrary {
    explicit PadLibrary(Guest& guest)
        : work(guest.Read32(guest.PC() + 0x210)),
          pads(guest.Read32(guest.PC() + 0x2E0)),
          status(guest.PC() + 0x30C) {}

    uint32_t work;
    uint32_t pads;
    uint32_t status;
};

// What the chip sends, as the library lays it out.
struct PadAnswer {
    bool hasStatus = false, hasPads = false;
    std::array<uint8_t, 20> status = {};
    std::array<uint8_t, 32> pads = {};
    uint8_t statusRegister = 0;
};

void CheckChip(Guest& guest, const PadLibrary& library, const PadAnswer& expected);

}  // namespace trevask::shared
