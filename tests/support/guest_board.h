// Puts a guest program on the board in place of a BIOS.
#pragma once

#include "runtime/bytes.h"
#include "runtime/machine/machine.h"
#include "tests/support/guest_program.h"

namespace support {

// Resets the board with a ROM that starts the program: the master begins it now, the slave as soon
// as it is switched on.
inline void StartProgram(trevask::machine::Machine& machine, const GuestProgram& program) {
    constexpr uint32_t kStack = 0x06002000;
    uint8_t vectors[8];
    trevask::Store32(vectors, program.entry);
    trevask::Store32(vectors + 4, kStack);
    machine.LoadRom(vectors, sizeof vectors);
    machine.Reset(true);
    for (const GuestProgram::Segment& segment : program.segments) {
        uint32_t address = segment.address & 0x07FFFFFF;
        for (const uint8_t byte : segment.bytes) machine.BusWrite8(address++, byte);
    }
}

}  // namespace support
