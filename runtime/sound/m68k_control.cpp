// Where the program goes next, and the processor's own state.
#include <cstdio>

#include "runtime/sound/m68k_instructions.h"
#include "runtime/sound/m68k_operands.h"

namespace trevask::sound {

namespace {

constexpr ModeCycles kJumpTarget = {0, 0, 8, 0, 0, 10, 14, 10, 12, 10, 14, 0};

constexpr uint32_t kIllegalVector = 4;
constexpr uint32_t kOverflowTrapVector = 7;
constexpr uint32_t kLineAVector = 10;
constexpr uint32_t kLineFVector = 11;
constexpr uint32_t kTrapVectors = 32;
constexpr uint32_t kOverflowTrapCycles = 30;

bool Holds(const M68K& cpu, uint32_t condition) {
    switch (condition) {
        case 0: return true;
        case 1: return false;
        case 2: return !cpu.C && !cpu.Z;
        case 3: return cpu.C || cpu.Z;
        case 4: return !cpu.C;
        case 5: return cpu.C;
        case 6: return !cpu.Z;
        case 7: return cpu.Z;
        case 8: return !cpu.V;
        case 9: return cpu.V;
        case 10: return !cpu.N;
        case 11: return cpu.N;
        case 12: return cpu.N == cpu.V;
        case 13: return cpu.N != cpu.V;
        case 14: return !cpu.Z && cpu.N == cpu.V;
        default: return cpu.Z || cpu.N != cpu.V;
    }
}

uint32_t Condition(uint16_t opcode) { return opcode >> 8 & 15; }

// A displacement that does not fit in the opcode follows it; both count from there.
uint32_t BranchTarget(M68K& cpu, uint16_t opcode) {
    const uint32_t base = cpu.PC;
    const uint8_t near = static_cast<uint8_t>(opcode);
    return base + (near ? Extend(near) : Extend(cpu.Fetch()));
}

void Branch(M68K& cpu, uint16_t opcode) { cpu.PC = BranchTarget(cpu, opcode); }

void BranchToSubroutine(M68K& cpu, uint16_t opcode) {
    const uint32_t target = BranchTarget(cpu, opcode);
    cpu.Push<uint32_t>(cpu.PC);
    cpu.PC = target;
}

void BranchIf(M68K& cpu, uint16_t opcode) {
    const uint32_t target = BranchTarget(cpu, opcode);
    if (Holds(cpu, Condition(opcode))) {
        cpu.PC = target;
        cpu.cycles = 10;
    } else {
        cpu.cycles = opcode & 0xFF ? 8 : 12;
    }
}

void DecrementAndBranch(M68K& cpu, uint16_t opcode) {
    const uint32_t base = cpu.PC;
    const uint32_t target = base + Extend(cpu.Fetch());
    if (Holds(cpu, Condition(opcode))) {
        cpu.cycles = 12;
        return;
    }
    uint32_t& data = cpu.D[LowRegister(opcode)];
    const uint16_t count = data - 1;
    ReplaceLow(data, count);
    if (count == 0xFFFF) {
        cpu.cycles = 14;
    } else {
        cpu.cycles = 10;
        cpu.PC = target;
    }
}

void SetIf(M68K& cpu, uint16_t opcode) {
    const bool holds = Holds(cpu, Condition(opcode));
    Operand<uint8_t>(cpu, opcode).Store(holds ? 0xFF : 0);
    if (holds && Mode(opcode) == 0) cpu.cycles += 2;
}

void Jump(M68K& cpu, uint16_t opcode) {
    cpu.PC = Locate(cpu, Mode(opcode), LowRegister(opcode), 0);
}

void JumpToSubroutine(M68K& cpu, uint16_t opcode) {
    const uint32_t target = Locate(cpu, Mode(opcode), LowRegister(opcode), 0);
    cpu.Push<uint32_t>(cpu.PC);
    cpu.PC = target;
}

void Return(M68K& cpu, uint16_t) { cpu.PC = cpu.Pop<uint32_t>(); }

void ReturnFromException(M68K& cpu, uint16_t) {
    const uint16_t status = cpu.Pop<uint16_t>();
    cpu.PC = cpu.Pop<uint32_t>();
    cpu.SetSR(status);
}

void ReturnWithConditions(M68K& cpu, uint16_t) {
    cpu.SetCCR(cpu.Pop<uint16_t>());
    cpu.PC = cpu.Pop<uint32_t>();
}

void Trap(M68K& cpu, uint16_t opcode) { cpu.Exception(kTrapVectors + (opcode & 15), cpu.PC); }

void TrapOnOverflow(M68K& cpu, uint16_t) {
    if (!cpu.V) return;
    cpu.Exception(kOverflowTrapVector, cpu.PC);
    cpu.cycles += kOverflowTrapCycles;
}

void DoNothing(M68K&, uint16_t) {}

void Stop(M68K& cpu, uint16_t) {
    cpu.SetSR(cpu.Fetch());
    cpu.stopped = 1;
}

void StoreStatus(M68K& cpu, uint16_t opcode) { Operand<uint16_t>(cpu, opcode).Store(cpu.SR()); }

void LoadStatus(M68K& cpu, uint16_t opcode) { cpu.SetSR(LoadSource<uint16_t>(cpu, opcode)); }

void LoadConditions(M68K& cpu, uint16_t opcode) { cpu.SetCCR(LoadSource<uint16_t>(cpu, opcode)); }

void OrStatus(M68K& cpu, uint16_t) { cpu.SetSR(cpu.SR() | cpu.Fetch()); }
void AndStatus(M68K& cpu, uint16_t) { cpu.SetSR(cpu.SR() & cpu.Fetch()); }
void FlipStatus(M68K& cpu, uint16_t) { cpu.SetSR(cpu.SR() ^ cpu.Fetch()); }
void OrConditions(M68K& cpu, uint16_t) { cpu.SetCCR(cpu.SR() | cpu.Fetch()); }
void AndConditions(M68K& cpu, uint16_t) { cpu.SetCCR(cpu.SR() & cpu.Fetch()); }
void FlipConditions(M68K& cpu, uint16_t) { cpu.SetCCR(cpu.SR() ^ cpu.Fetch()); }

constexpr Instruction kList[] = {
    {0x6000, 0xFF00, {10}, Branch},
    {0x6100, 0xFF00, {18}, BranchToSubroutine},
    {0x6000, 0xF000, {10}, BranchIf},
    {0x50C8, 0xF0F8, {10}, DecrementAndBranch},
    {0x50C0, 0xF0C0, {4, 8, &kOperand}, SetIf},
    {0x4EC0, 0xFFC0, {0, 0, &kJumpTarget}, Jump},
    {0x4E80, 0xFFC0, {0, 8, &kJumpTarget}, JumpToSubroutine},
    {0x4E75, 0xFFFF, {16}, Return},
    {0x4E73, 0xFFFF, {20}, ReturnFromException},
    {0x4E77, 0xFFFF, {20}, ReturnWithConditions},
    {0x4E40, 0xFFF0, {38}, Trap},
    {0x4E76, 0xFFFF, {4}, TrapOnOverflow},
    {0x4E71, 0xFFFF, {4}, DoNothing},
    {0x4E70, 0xFFFF, {132}, DoNothing},  // RESET: no device on the board listens to it.
    {0x4E72, 0xFFFF, {4}, Stop},
    {0x40C0, 0xFFC0, {6, 8, &kOperand}, StoreStatus},
    {0x46C0, 0xFFC0, {12, 12, &kOperand}, LoadStatus},
    {0x44C0, 0xFFC0, {12, 12, &kOperand}, LoadConditions},
    {0x007C, 0xFFFF, {20}, OrStatus},
    {0x027C, 0xFFFF, {20}, AndStatus},
    {0x0A7C, 0xFFFF, {20}, FlipStatus},
    {0x003C, 0xFFFF, {20}, OrConditions},
    {0x023C, 0xFFFF, {20}, AndConditions},
    {0x0A3C, 0xFFFF, {20}, FlipConditions},
};

}  // namespace

constinit const std::span<const Instruction> kControl = kList;

void TakeIllegal(M68K& cpu, uint16_t opcode) {
    static int reportsLeft = 8;  // A driver that has gone astray would fill the terminal.
    const uint32_t pc = cpu.PC - 2;
    if (reportsLeft > 0) {
        --reportsLeft;
        std::fprintf(stderr,
                     "sound CPU: instruction %04X at %06X is not one this interpreter runs\n",
                     opcode, pc);
    }
    const uint32_t line = opcode >> 12;
    cpu.Exception(line == 10 ? kLineAVector : line == 15 ? kLineFVector : kIllegalVector, pc);
}

}  // namespace trevask::sound
