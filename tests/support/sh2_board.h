// A board whose master runs a few instructions from work RAM.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>

#include "runtime/bytes.h"
#include "runtime/machine/machine.h"

namespace support {

class Sh2Board {
  public:
    static constexpr uint32_t kProgram = 0x06001000, kStack = 0x06008000, kVectors = 0x06004000;

    Sh2Board() {
        cpu.PC = kProgram;
        cpu.R[15] = kStack;
        cpu.VBR = kVectors;
        for (uint32_t vector = 0; vector < 128; ++vector) {
            SetLong(kVectors + 4 * vector, HandlerOf(vector));
        }
    }

    static constexpr uint32_t HandlerOf(uint32_t vector) { return 0x06005000 + 16 * vector; }

    void Place(uint32_t address, std::initializer_list<uint16_t> opcodes) {
        for (const uint16_t opcode : opcodes) {
            trevask::Store16(&machine->highRam[address & 0xFFFFF], opcode);
            address += 2;
        }
    }
    // Puts the opcodes at the PC and steps through as many instructions, wherever they lead.
    void Run(std::initializer_list<uint16_t> opcodes) {
        Place(cpu.PC, opcodes);
        for (size_t i = 0; i < opcodes.size(); ++i) cpu.OstrelInterpretNext();
    }

    uint32_t Long(uint32_t address) const {
        return trevask::Load32(&machine->highRam[address & 0xFFFFF]);
    }
    void SetLong(uint32_t address, uint32_t value) {
        trevask::Store32(&machine->highRam[address & 0xFFFFF], value);
    }

    std::unique_ptr<trevask::machine::Machine> machine =
        std::make_unique<trevask::machine::Machine>();
    trevask::machine::SH2& cpu = machine->master;
};

}  // namespace support
