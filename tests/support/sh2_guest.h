// Runs a guest program on the board's master processor, with a system call or two.
#pragma once

#include <algorithm>
#include <memory>
#include <string>

#include "runtime/bytes.h"
#include "runtime/machine/machine.h"
#include "tests/support/guest_program.h"

namespace support {

class Sh2Guest {
  public:
    // The program runs its work so many times.
    explicit Sh2Guest(const GuestProgram& program, uint32_t repeat = 1) {
        for (const GuestProgram::Segment& segment : program.segments) {
            std::copy(segment.bytes.begin(), segment.bytes.end(), At(segment.address));
        }
        trevask::Store32(At(program.entry + 8), repeat);
        for (uint32_t vector = 0; vector < 256; ++vector) {
            trevask::Store32(At(kVectors + 4 * vector), kStopped);
        }
        trevask::Store32(At(kVectors + 4 * kSystemCall), kHandler);
        // The processor sleeps in the handler until the call has been served.
        trevask::Store32(At(kHandler), 0x001B002B);  // SLEEP, RTE
        trevask::Store32(At(kHandler + 4), 0x00090009);
        trevask::Store32(At(kStopped), 0x001B0009);
        cpu.VBR = kVectors;
        cpu.PC = program.entry;
        cpu.R[15] = kStack;
    }

    // Until the program ends; false when it ran into an exception or takes too long.
    bool Run() {
        constexpr uint64_t kPatience = 1ull << 40;
        while (cpu.Advance(kPatience, 0) && cpu.sleeping && cpu.PC == kHandler) {
            if (Serve()) return true;
        }
        return false;
    }

    // One instruction at a time; the count of them, or 0 when the program does not end.
    uint64_t CountInstructions() {
        uint64_t count = 0;
        for (;; ++count) {
            cpu.OstrelInterpretNext();
            if (!cpu.sleeping) continue;
            if (cpu.PC != kHandler) return 0;
            if (Serve()) return count;
        }
    }

    std::string output;

  private:
    static constexpr uint32_t kVectors = 0x06000000, kHandler = 0x06000400, kStopped = 0x06000410;
    static constexpr uint32_t kStack = 0x06010000;
    static constexpr uint32_t kSystemCall = 0x13, kExit = 1, kWrite = 4;

    uint8_t* At(uint32_t address) { return &board->highRam[address & 0xFFFFF]; }

    // True when the program has ended.
    bool Serve() {
        if (cpu.R[3] == kExit) return true;
        if (cpu.R[3] == kWrite) output.append(reinterpret_cast<char*>(At(cpu.R[5])), cpu.R[6]);
        cpu.sleeping = 0;
        cpu.PC += 2;
        return false;
    }

    std::unique_ptr<trevask::machine::Machine> board = std::make_unique<trevask::machine::Machine>();
    trevask::machine::SH2& cpu = board->master;
};

}  // namespace support
