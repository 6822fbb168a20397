#include <bit>

#include "runtime/sound/m68k_instructions.h"

namespace trevask::sound {

namespace {

constexpr uint8_t kIllegal = 0;
constexpr uint8_t kIllegalCycles = 34;

uint32_t ModeIndex(uint32_t mode, uint32_t number) {
    if (mode < 7) return mode;
    return number < 4 ? 7 + number : 11;
}

// 0 when the instruction lacks the opcode's addressing mode.
uint8_t CyclesOf(const InstructionCycles& cycles, uint16_t opcode) {
    if (!cycles.mode) return cycles.withRegister;
    const uint32_t mode = ModeIndex(opcode >> 3 & 7, opcode & 7);
    uint8_t sum = cycles.withRegister;
    if (mode >= 2) {
        if ((*cycles.mode)[mode] == 0) return 0;
        sum = cycles.withMemory + (*cycles.mode)[mode];
    }
    if (cycles.destinationMode) {
        sum += (*cycles.destinationMode)[ModeIndex(opcode >> 6 & 7, opcode >> 9 & 7)];
    }
    return sum;
}

InstructionSet DecodeAll() {
    InstructionSet set = {};
    set.opcodes.fill({kIllegal, kIllegalCycles});
    set.operations[kIllegal] = TakeIllegal;
    std::array<uint8_t, 0x10000> fixedBits = {};
    uint8_t operation = kIllegal;
    for (const auto& list : {kMoves, kArithmetic, kLogic, kControl}) {
        for (const Instruction& instruction : list) {
            set.operations[++operation] = instruction.run;
            const uint8_t fixed = std::popcount(instruction.fixed);
            const uint16_t open = ~instruction.fixed;
            uint16_t fields = 0;
            do {
                const uint16_t opcode = instruction.bits | fields;
                const uint8_t cycles = CyclesOf(instruction.cycles, opcode);
                if (cycles && fixed > fixedBits[opcode]) {
                    fixedBits[opcode] = fixed;
                    set.opcodes[opcode] = {operation, cycles};
                }
                fields = (fields - open) & open;  // The next value of the open bits, 0 at the end.
            } while (fields);
        }
    }
    return set;
}

}  // namespace

const InstructionSet kInstructionSet = DecodeAll();

}  // namespace trevask::sound
