// Runs a guest program on the board's master processor, with two system calls.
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
    // `arguments` counts the program's own name too.
    explicit Sh2Guest(const GuestProgram& program, uint32_t arguments = 1) {
        for (const GuestProgram::Segment& segment : program.segments) {
            std::copy(segment.bytes.begin(), segment.bytes.end(), At(segment.address));
        }
        for (uint32_t vector = 0; vector < 256; ++vector)
            SetLong(kVectors + 4 * vector, kUnexpected);
        SetLong(kVectors + 4 * kSystemCall, kHandler);
        SetLong(kUnexpected, 0x001B0009);  // SLEEP, NOP
        // The processor sleeps in the handler until the call has been served: SLEEP, RTE, NOP.
        SetLong(kHandler, 0x001B002B);
        SetLong(kHandler + 4, 0x00090009);
        SetLong(kStack, arguments);
        cpu.VBR = kVectors;
        cpu.PC = program.entry;
        cpu.R[15] = kStack;
    }

    // Runs to the program's end; false when it met an exception instead.
    bool Run() {
        constexpr uint64_t kNoTarget = 1ull << 62;
        do {
            cpu.Advance(kNoTarget, 0);
            if (cpu.PC != kHandler) return false;
        } while (!Serve());
        return true;
    }

    // The same an instruction at a time: how many there were, or 0 after an exception.
    uint64_t Count() {
        for (uint64_t instructions = 1;; ++instructions) {
            cpu.OstrelInterpretNext();
            if (!cpu.sleeping) continue;
            if (cpu.PC != kHandler) return 0;
            if (Serve()) return instructions;
        }
    }

    trevask::machine::Machine& Board() { return *board; }

    std::string output;
    std::unique_ptr<trevask::machine::Machine> board =
        std::make_unique<trevask::machine::Machine>();

  private:
    static constexpr uint32_t kVectors = 0x06000000, kStack = 0x0600F000;
    static constexpr uint32_t kHandler = 0x06000400, kUnexpected = 0x06000410;
    static constexpr uint32_t kSystemCall = 0x13, kExit = 1, kWrite = 4;

    uint8_t* At(uint32_t address) { return &board->highRam[address - 0x06000000]; }
    void SetLong(uint32_t address, uint32_t value) { trevask::Store32(At(address), value); }

    // True when the program has ended.
    bool Serve() {
        if (cpu.R[3] == kExit) return true;
        if (cpu.R[3] == kWrite) output.append(reinterpret_cast<char*>(At(cpu.R[5])), cpu.R[6]);
        cpu.sleeping = 0;
        cpu.PC += 2;
        return false;
    }

    trevask::machine::SH2& cpu = board->master;
};

}  // namespace support
