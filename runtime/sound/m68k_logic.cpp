// Bits: logic, tests, single bits, shifts and rotations.
#include <bit>

#include "runtime/sound/m68k_instructions.h"
#include "runtime/sound/m68k_operands.h"

namespace trevask::sound {

namespace {

template <typename T>
T WithFlags(M68K& cpu, T result) {
    SetLogicFlags(cpu, result);
    return result;
}

template <typename T>
T And(M68K& cpu, T a, T b) {
    return WithFlags<T>(cpu, a & b);
}

template <typename T>
T Or(M68K& cpu, T a, T b) {
    return WithFlags<T>(cpu, a | b);
}

template <typename T>
T Exclusive(M68K& cpu, T a, T b) {
    return WithFlags<T>(cpu, a ^ b);
}

template <typename T>
void Not(M68K& cpu, uint16_t opcode) {
    const Operand<T> target(cpu, opcode);
    target.Store(WithFlags<T>(cpu, ~target.Load()));
}

template <typename T>
void Clear(M68K& cpu, uint16_t opcode) {
    Operand<T>(cpu, opcode).Store(WithFlags<T>(cpu, 0));
}

template <typename T>
void Test(M68K& cpu, uint16_t opcode) {
    SetLogicFlags(cpu, LoadSource<T>(cpu, opcode));
}

void TestAndSet(M68K& cpu, uint16_t opcode) {
    const Operand<uint8_t> target(cpu, opcode);
    target.Store(WithFlags(cpu, target.Load()) | 0x80);
}

enum class BitChange { kNone, kFlip, kClear, kSet };

template <typename T, BitChange change>
void ChangeBit(M68K& cpu, uint16_t opcode, uint32_t number) {
    const Operand<T> target(cpu, opcode);
    const T value = target.Load();
    const T bit = T{1} << (number % kBits<T>);
    cpu.Z = !(value & bit);
    if constexpr (change == BitChange::kFlip) target.Store(value ^ bit);
    if constexpr (change == BitChange::kClear) target.Store(value & ~bit);
    if constexpr (change == BitChange::kSet) target.Store(value | bit);
}

// A data register has 32 bits to choose from, memory the 8 of one byte.
template <BitChange change>
void ChangeBitByRegister(M68K& cpu, uint16_t opcode) {
    const uint32_t number = cpu.D[HighRegister(opcode)];
    if (Mode(opcode) == 0) return ChangeBit<uint32_t, change>(cpu, opcode, number);
    ChangeBit<uint8_t, change>(cpu, opcode, number);
}

template <BitChange change>
void ChangeBitByImmediate(M68K& cpu, uint16_t opcode) {
    const uint32_t number = cpu.Fetch();
    if (Mode(opcode) == 0) return ChangeBit<uint32_t, change>(cpu, opcode, number);
    ChangeBit<uint8_t, change>(cpu, opcode, number);
}

// The shifts move a bit at a time, up to 63 times; these are the closed forms of that.

template <typename T>
T ShiftLeft(M68K& cpu, T value, uint32_t count) {
    const uint64_t wide = uint64_t{value} << count;
    if (count) cpu.C = cpu.X = wide >> kBits<T> & 1;
    return static_cast<T>(wide);
}

template <typename T>
T ShiftLeftArithmetic(M68K& cpu, T value, uint32_t count) {
    // It overflows when the sign changes on the way, so when the bits that pass it differ.
    const int64_t top = static_cast<int64_t>(uint64_t{value} << (64 - kBits<T>));
    cpu.V = top << count >> count != top;
    return ShiftLeft(cpu, value, count);
}

// `value` is extended by what comes in from the left.
template <typename T>
T ShiftRight(M68K& cpu, int64_t value, uint32_t count) {
    if (count) cpu.C = cpu.X = value >> (count - 1) & 1;
    return static_cast<T>(value >> count);
}

template <typename T>
T RotateLeft(M68K& cpu, T value, uint32_t count) {
    const T result = std::rotl(value, count % kBits<T>);
    if (count) cpu.C = result & 1;
    return result;
}

template <typename T>
T RotateRight(M68K& cpu, T value, uint32_t count) {
    const T result = std::rotr(value, count % kBits<T>);
    if (count) cpu.C = IsNegative(result);
    return result;
}

// X is one more bit of the ring.
template <typename T>
T RotateLeftExtended(M68K& cpu, T value, uint32_t count) {
    constexpr uint32_t kRing = kBits<T> + 1;
    const uint32_t steps = count % kRing;
    const uint64_t ring = uint64_t{cpu.X} << kBits<T> | value;
    const uint64_t rotated = ring << steps | ring >> (kRing - steps);
    cpu.C = cpu.X = rotated >> kBits<T> & 1;
    return static_cast<T>(rotated);
}

template <typename T>
T RotateRightExtended(M68K& cpu, T value, uint32_t count) {
    constexpr uint32_t kRing = kBits<T> + 1;
    return RotateLeftExtended(cpu, value, kRing - count % kRing);
}

// `kind` has the direction in bit 2, and in the bits below AS, LS, ROX or RO.
template <typename T>
T Shift(M68K& cpu, uint32_t kind, T value, uint32_t count) {
    cpu.C = cpu.V = 0;
    switch (kind) {
        case 0: value = ShiftRight<T>(cpu, std::make_signed_t<T>(value), count); break;
        case 1: value = ShiftRight<T>(cpu, value, count); break;
        case 2: value = RotateRightExtended(cpu, value, count); break;
        case 3: value = RotateRight(cpu, value, count); break;
        case 4: value = ShiftLeftArithmetic(cpu, value, count); break;
        case 5: value = ShiftLeft(cpu, value, count); break;
        case 6: value = RotateLeftExtended(cpu, value, count); break;
        default: value = RotateLeft(cpu, value, count); break;
    }
    cpu.N = IsNegative(value);
    cpu.Z = value == 0;
    return value;
}

template <typename T>
void ShiftRegister(M68K& cpu, uint16_t opcode) {
    const uint32_t field = HighRegister(opcode);
    const uint32_t count = opcode & 0x20 ? cpu.D[field] % 64 : field == 0 ? 8 : field;
    const uint32_t kind = (opcode >> 6 & 4) | (opcode >> 3 & 3);
    uint32_t& data = cpu.D[LowRegister(opcode)];
    ReplaceLow<T>(data, Shift(cpu, kind, static_cast<T>(data), count));
    cpu.cycles += 2 * count;
}

void ShiftMemory(M68K& cpu, uint16_t opcode) {
    const uint32_t kind = (opcode >> 6 & 4) | (opcode >> 9 & 3);
    const Operand<uint16_t> target(cpu, opcode);
    target.Store(Shift(cpu, kind, target.Load(), 1));
}

constexpr Instruction kList[] = {
    {0x0000, 0xFFC0, {8, 12, &kOperand}, ImmediateToOperand<uint8_t, Or>},
    {0x0040, 0xFFC0, {8, 12, &kOperand}, ImmediateToOperand<uint16_t, Or>},
    {0x0080, 0xFFC0, {16, 20, &kLongOperand}, ImmediateToOperand<uint32_t, Or>},
    {0x0200, 0xFFC0, {8, 12, &kOperand}, ImmediateToOperand<uint8_t, And>},
    {0x0240, 0xFFC0, {8, 12, &kOperand}, ImmediateToOperand<uint16_t, And>},
    {0x0280, 0xFFC0, {16, 20, &kLongOperand}, ImmediateToOperand<uint32_t, And>},
    {0x0A00, 0xFFC0, {8, 12, &kOperand}, ImmediateToOperand<uint8_t, Exclusive>},
    {0x0A40, 0xFFC0, {8, 12, &kOperand}, ImmediateToOperand<uint16_t, Exclusive>},
    {0x0A80, 0xFFC0, {16, 20, &kLongOperand}, ImmediateToOperand<uint32_t, Exclusive>},

    {0x8000, 0xF1C0, {4, 4, &kOperand}, ToRegister<uint8_t, Or>},
    {0x8040, 0xF1C0, {4, 4, &kOperand}, ToRegister<uint16_t, Or>},
    {0x8080, 0xF1C0, {6, 6, &kLongOperand}, ToRegister<uint32_t, Or>},
    {0x8100, 0xF1C0, {8, 8, &kOperand}, RegisterToOperand<uint8_t, Or>},
    {0x8140, 0xF1C0, {8, 8, &kOperand}, RegisterToOperand<uint16_t, Or>},
    {0x8180, 0xF1C0, {12, 12, &kLongOperand}, RegisterToOperand<uint32_t, Or>},
    {0xC000, 0xF1C0, {4, 4, &kOperand}, ToRegister<uint8_t, And>},
    {0xC040, 0xF1C0, {4, 4, &kOperand}, ToRegister<uint16_t, And>},
    {0xC080, 0xF1C0, {6, 6, &kLongOperand}, ToRegister<uint32_t, And>},
    {0xC100, 0xF1C0, {8, 8, &kOperand}, RegisterToOperand<uint8_t, And>},
    {0xC140, 0xF1C0, {8, 8, &kOperand}, RegisterToOperand<uint16_t, And>},
    {0xC180, 0xF1C0, {12, 12, &kLongOperand}, RegisterToOperand<uint32_t, And>},
    {0xB100, 0xF1C0, {8, 8, &kOperand}, RegisterToOperand<uint8_t, Exclusive>},
    {0xB140, 0xF1C0, {8, 8, &kOperand}, RegisterToOperand<uint16_t, Exclusive>},
    {0xB180, 0xF1C0, {12, 12, &kLongOperand}, RegisterToOperand<uint32_t, Exclusive>},

    {0x4200, 0xFFC0, {4, 8, &kOperand}, Clear<uint8_t>},
    {0x4240, 0xFFC0, {4, 8, &kOperand}, Clear<uint16_t>},
    {0x4280, 0xFFC0, {6, 12, &kLongOperand}, Clear<uint32_t>},
    {0x4600, 0xFFC0, {4, 8, &kOperand}, Not<uint8_t>},
    {0x4640, 0xFFC0, {4, 8, &kOperand}, Not<uint16_t>},
    {0x4680, 0xFFC0, {6, 12, &kLongOperand}, Not<uint32_t>},
    {0x4A00, 0xFFC0, {4, 4, &kOperand}, Test<uint8_t>},
    {0x4A40, 0xFFC0, {4, 4, &kOperand}, Test<uint16_t>},
    {0x4A80, 0xFFC0, {4, 4, &kLongOperand}, Test<uint32_t>},
    {0x4AC0, 0xFFC0, {4, 10, &kOperand}, TestAndSet},

    {0x0800, 0xFFC0, {10, 8, &kOperand}, ChangeBitByImmediate<BitChange::kNone>},
    {0x0840, 0xFFC0, {12, 12, &kOperand}, ChangeBitByImmediate<BitChange::kFlip>},
    {0x0880, 0xFFC0, {14, 12, &kOperand}, ChangeBitByImmediate<BitChange::kClear>},
    {0x08C0, 0xFFC0, {12, 12, &kOperand}, ChangeBitByImmediate<BitChange::kSet>},
    {0x0100, 0xF1C0, {6, 4, &kOperand}, ChangeBitByRegister<BitChange::kNone>},
    {0x0140, 0xF1C0, {8, 8, &kOperand}, ChangeBitByRegister<BitChange::kFlip>},
    {0x0180, 0xF1C0, {10, 8, &kOperand}, ChangeBitByRegister<BitChange::kClear>},
    {0x01C0, 0xF1C0, {8, 8, &kOperand}, ChangeBitByRegister<BitChange::kSet>},

    {0xE000, 0xF0C0, {6}, ShiftRegister<uint8_t>},
    {0xE040, 0xF0C0, {6}, ShiftRegister<uint16_t>},
    {0xE080, 0xF0C0, {8}, ShiftRegister<uint32_t>},
    {0xE0C0, 0xF0C0, {8, 8, &kOperand}, ShiftMemory},
};

}  // namespace

constinit const std::span<const Instruction> kLogic = kList;

}  // namespace trevask::sound
