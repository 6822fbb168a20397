// Binary and decimal arithmetic.
#include <bit>

#include "runtime/sound/m68k_instructions.h"
#include "runtime/sound/m68k_operands.h"

namespace trevask::sound {

namespace {

constexpr uint32_t kOverflowVector = 6;  // Of CHK.
constexpr uint32_t kDivisionByZeroVector = 5;
constexpr uint32_t kDivisionByZeroCycles = 42;
constexpr uint32_t kCheckFailedCycles = 30;

template <typename T>
T AddWithCarry(M68K& cpu, T a, T b, uint32_t carry) {
    const uint64_t wide = uint64_t{a} + b + carry;
    const T sum = static_cast<T>(wide);
    cpu.C = cpu.X = wide >> kBits<T> & 1;
    cpu.V = IsNegative<T>((a ^ sum) & (b ^ sum));
    cpu.N = IsNegative(sum);
    cpu.Z = sum == 0;
    return sum;
}

template <typename T>
T CompareWithBorrow(M68K& cpu, T a, T b, uint32_t borrow) {
    const uint64_t wide = uint64_t{a} - b - borrow;
    const T difference = static_cast<T>(wide);
    cpu.C = wide >> kBits<T> & 1;
    cpu.V = IsNegative<T>((a ^ b) & (a ^ difference));
    cpu.N = IsNegative(difference);
    cpu.Z = difference == 0;
    return difference;
}

template <typename T>
void Compare(M68K& cpu, T a, T b) {
    CompareWithBorrow(cpu, a, b, 0);
}

template <typename T>
T Add(M68K& cpu, T a, T b) {
    return AddWithCarry(cpu, a, b, 0);
}

template <typename T>
T Subtract(M68K& cpu, T a, T b) {
    const T difference = CompareWithBorrow(cpu, a, b, 0);
    cpu.X = cpu.C;
    return difference;
}

// A number longer than a register is worked on piece by piece: the pieces carry into each other,
// and the whole is zero when every piece was.
template <typename T>
T AddPiece(M68K& cpu, T a, T b) {
    const uint8_t othersZero = cpu.Z;
    const T sum = AddWithCarry(cpu, a, b, cpu.X);
    cpu.Z &= othersZero;
    return sum;
}

template <typename T>
T SubtractPiece(M68K& cpu, T a, T b) {
    const uint8_t othersZero = cpu.Z;
    const T difference = CompareWithBorrow(cpu, a, b, cpu.X);
    cpu.X = cpu.C;
    cpu.Z &= othersZero;
    return difference;
}

uint8_t FinishDecimal(M68K& cpu, uint8_t result, bool carry) {
    cpu.C = cpu.X = carry;
    cpu.N = IsNegative(result);
    cpu.Z &= result == 0;
    return result;
}

uint8_t AddDecimal(M68K& cpu, uint8_t a, uint8_t b) {
    uint32_t sum = a + b + cpu.X;
    if ((a & 15) + (b & 15) + cpu.X >= 10) sum += 6;
    const bool carry = sum >= 0x9A;
    return FinishDecimal(cpu, carry ? sum + 0x60 : sum, carry);
}

uint8_t SubtractDecimal(M68K& cpu, uint8_t a, uint8_t b) {
    int difference = a - b - cpu.X;
    if ((a & 15) < (b & 15) + cpu.X) difference -= 6;
    const bool borrow = difference < 0;
    return FinishDecimal(cpu, borrow ? difference - 0x60 : difference, borrow);
}

template <typename T, Combine<T> combine>
void BetweenMemories(M68K& cpu, uint16_t opcode) {
    const T source = Operand<T>(cpu, 4, LowRegister(opcode)).Load();
    const Operand<T> target(cpu, 4, HighRegister(opcode));
    target.Store(combine(cpu, target.Load(), source));
}

template <typename T>
void CompareImmediate(M68K& cpu, uint16_t opcode) {
    const T immediate = FetchImmediate<T>(cpu);
    Compare(cpu, LoadSource<T>(cpu, opcode), immediate);
}

// ADDQ and SUBQ hold 1 to 8 in three bits.
uint8_t Quick(uint16_t opcode) { return ((HighRegister(opcode) - 1) & 7) + 1; }

template <typename T, Combine<T> combine>
void QuickToOperand(M68K& cpu, uint16_t opcode) {
    const Operand<T> target(cpu, opcode);
    target.Store(combine(cpu, target.Load(), Quick(opcode)));
}

void AddQuickToAddress(M68K& cpu, uint16_t opcode) { cpu.A[LowRegister(opcode)] += Quick(opcode); }

void SubtractQuickFromAddress(M68K& cpu, uint16_t opcode) {
    cpu.A[LowRegister(opcode)] -= Quick(opcode);
}

template <typename T>
void AddToAddress(M68K& cpu, uint16_t opcode) {
    const uint32_t source = Extend(LoadSource<T>(cpu, opcode));
    cpu.A[HighRegister(opcode)] += source;
}

template <typename T>
void SubtractFromAddress(M68K& cpu, uint16_t opcode) {
    const uint32_t source = Extend(LoadSource<T>(cpu, opcode));
    cpu.A[HighRegister(opcode)] -= source;
}

template <typename T>
void CompareRegister(M68K& cpu, uint16_t opcode) {
    const T source = LoadSource<T>(cpu, opcode);
    Compare(cpu, static_cast<T>(cpu.D[HighRegister(opcode)]), source);
}

template <typename T>
void CompareAddress(M68K& cpu, uint16_t opcode) {
    const uint32_t source = Extend(LoadSource<T>(cpu, opcode));
    Compare(cpu, cpu.A[HighRegister(opcode)], source);
}

template <typename T>
void CompareMemories(M68K& cpu, uint16_t opcode) {
    const T source = Operand<T>(cpu, 3, LowRegister(opcode)).Load();
    Compare(cpu, Operand<T>(cpu, 3, HighRegister(opcode)).Load(), source);
}

template <typename T, Combine<T> combine>
void FromZero(M68K& cpu, uint16_t opcode) {
    const Operand<T> target(cpu, opcode);
    target.Store(combine(cpu, 0, target.Load()));
}

template <typename From, typename To>
void ExtendSign(M68K& cpu, uint16_t opcode) {
    uint32_t& data = cpu.D[LowRegister(opcode)];
    const To extended = static_cast<To>(Extend(static_cast<From>(data)));
    ReplaceLow<To>(data, extended);
    SetLogicFlags<To>(cpu, extended);
}

// The multiplier takes two cycles for each 1 of an unsigned source, and for each place of a signed
// one where neighbouring bits differ.
void MultiplyUnsigned(M68K& cpu, uint16_t opcode) {
    const uint16_t source = LoadSource<uint16_t>(cpu, opcode);
    uint32_t& target = cpu.D[HighRegister(opcode)];
    target = uint32_t{source} * static_cast<uint16_t>(target);
    cpu.cycles += 2 * std::popcount(source);
    SetLogicFlags(cpu, target);
}

void MultiplySigned(M68K& cpu, uint16_t opcode) {
    const uint16_t source = LoadSource<uint16_t>(cpu, opcode);
    uint32_t& target = cpu.D[HighRegister(opcode)];
    target = static_cast<int16_t>(source) * static_cast<int16_t>(target);
    cpu.cycles += 2 * std::popcount(static_cast<uint16_t>(source ^ source << 1));
    SetLogicFlags(cpu, target);
}

void DivideByZero(M68K& cpu) {
    cpu.C = cpu.V = cpu.Z = cpu.N = 0;
    cpu.Exception(kDivisionByZeroVector, cpu.PC);
    cpu.cycles = kDivisionByZeroCycles;
}

void FinishDivision(M68K& cpu, uint32_t& target, uint32_t quotient, uint32_t remainder, bool fits) {
    cpu.C = 0;
    cpu.V = !fits;
    cpu.N = !fits || (quotient & 0x8000);
    if (fits) target = remainder << 16 | (quotient & 0xFFFF);
}

void DivideUnsigned(M68K& cpu, uint16_t opcode) {
    const uint32_t divisor = LoadSource<uint16_t>(cpu, opcode);
    if (divisor == 0) return DivideByZero(cpu);
    uint32_t& target = cpu.D[HighRegister(opcode)];
    const uint32_t quotient = target / divisor;
    cpu.Z = quotient == 0;
    FinishDivision(cpu, target, quotient, target % divisor, quotient <= 0xFFFF);
}

void DivideSigned(M68K& cpu, uint16_t opcode) {
    // In 64 bits, since the quotient of the lowest number and -1 does not fit in 32.
    const int64_t divisor = static_cast<int16_t>(LoadSource<uint16_t>(cpu, opcode));
    if (divisor == 0) return DivideByZero(cpu);
    uint32_t& target = cpu.D[HighRegister(opcode)];
    const int64_t dividend = static_cast<int32_t>(target);
    const int64_t quotient = dividend / divisor;
    cpu.Z = quotient == 0;
    FinishDivision(cpu, target, quotient, dividend % divisor,
                   quotient == static_cast<int16_t>(quotient));
}

void CheckBounds(M68K& cpu, uint16_t opcode) {
    const int16_t bound = LoadSource<uint16_t>(cpu, opcode);
    const int16_t value = cpu.D[HighRegister(opcode)];
    if (value >= 0 && value <= bound) return;
    cpu.N = value < 0;
    cpu.Exception(kOverflowVector, cpu.PC);
    cpu.cycles += kCheckFailedCycles;
}

constexpr Instruction kList[] = {
    {0x0600, 0xFFC0, {8, 12, &kOperand}, ImmediateToOperand<uint8_t, Add>},
    {0x0640, 0xFFC0, {8, 12, &kOperand}, ImmediateToOperand<uint16_t, Add>},
    {0x0680, 0xFFC0, {16, 20, &kLongOperand}, ImmediateToOperand<uint32_t, Add>},
    {0x0400, 0xFFC0, {8, 12, &kOperand}, ImmediateToOperand<uint8_t, Subtract>},
    {0x0440, 0xFFC0, {8, 12, &kOperand}, ImmediateToOperand<uint16_t, Subtract>},
    {0x0480, 0xFFC0, {16, 20, &kLongOperand}, ImmediateToOperand<uint32_t, Subtract>},
    {0x0C00, 0xFFC0, {8, 8, &kOperand}, CompareImmediate<uint8_t>},
    {0x0C40, 0xFFC0, {8, 8, &kOperand}, CompareImmediate<uint16_t>},
    {0x0C80, 0xFFC0, {14, 12, &kLongOperand}, CompareImmediate<uint32_t>},
    {0x043C, 0xFDBF, {34}, TakeIllegal},
    {0x0C3C, 0xFFBF, {34}, TakeIllegal},

    {0x5000, 0xF1C0, {4, 12, &kOperand}, QuickToOperand<uint8_t, Add>},
    {0x5040, 0xF1C0, {4, 12, &kOperand}, QuickToOperand<uint16_t, Add>},
    {0x5080, 0xF1C0, {8, 12, &kLongOperand}, QuickToOperand<uint32_t, Add>},
    {0x5100, 0xF1C0, {4, 8, &kOperand}, QuickToOperand<uint8_t, Subtract>},
    {0x5140, 0xF1C0, {4, 8, &kOperand}, QuickToOperand<uint16_t, Subtract>},
    {0x5180, 0xF1C0, {8, 12, &kLongOperand}, QuickToOperand<uint32_t, Subtract>},
    {0x5008, 0xF1F8, {8}, AddQuickToAddress},
    {0x5048, 0xF1F8, {8}, AddQuickToAddress},
    {0x5088, 0xF1F8, {8}, AddQuickToAddress},
    {0x5108, 0xF1F8, {8}, SubtractQuickFromAddress},
    {0x5148, 0xF1F8, {8}, SubtractQuickFromAddress},
    {0x5188, 0xF1F8, {8}, SubtractQuickFromAddress},

    {0xD000, 0xF1C0, {4, 4, &kOperand}, ToRegister<uint8_t, Add>},
    {0xD040, 0xF1C0, {4, 4, &kOperand}, ToRegister<uint16_t, Add>},
    {0xD080, 0xF1C0, {6, 6, &kLongOperand}, ToRegister<uint32_t, Add>},
    {0xD100, 0xF1C0, {8, 8, &kOperand}, RegisterToOperand<uint8_t, Add>},
    {0xD140, 0xF1C0, {8, 8, &kOperand}, RegisterToOperand<uint16_t, Add>},
    {0xD180, 0xF1C0, {12, 12, &kLongOperand}, RegisterToOperand<uint32_t, Add>},
    {0xD0C0, 0xF1C0, {8, 8, &kOperand}, AddToAddress<uint16_t>},
    {0xD1C0, 0xF1C0, {6, 6, &kLongOperand}, AddToAddress<uint32_t>},
    {0x9000, 0xF1C0, {4, 4, &kOperand}, ToRegister<uint8_t, Subtract>},
    {0x9040, 0xF1C0, {4, 4, &kOperand}, ToRegister<uint16_t, Subtract>},
    {0x9080, 0xF1C0, {6, 6, &kLongOperand}, ToRegister<uint32_t, Subtract>},
    {0x9100, 0xF1C0, {8, 8, &kOperand}, RegisterToOperand<uint8_t, Subtract>},
    {0x9140, 0xF1C0, {8, 8, &kOperand}, RegisterToOperand<uint16_t, Subtract>},
    {0x9180, 0xF1C0, {12, 12, &kLongOperand}, RegisterToOperand<uint32_t, Subtract>},
    {0x90C0, 0xF1C0, {8, 8, &kOperand}, SubtractFromAddress<uint16_t>},
    {0x91C0, 0xF1C0, {6, 6, &kLongOperand}, SubtractFromAddress<uint32_t>},

    {0xD100, 0xF1F8, {4}, ToRegister<uint8_t, AddPiece>},
    {0xD140, 0xF1F8, {4}, ToRegister<uint16_t, AddPiece>},
    {0xD180, 0xF1F8, {8}, ToRegister<uint32_t, AddPiece>},
    {0xD108, 0xF1F8, {18}, BetweenMemories<uint8_t, AddPiece>},
    {0xD148, 0xF1F8, {18}, BetweenMemories<uint16_t, AddPiece>},
    {0xD188, 0xF1F8, {30}, BetweenMemories<uint32_t, AddPiece>},
    {0x9100, 0xF1F8, {6}, ToRegister<uint8_t, SubtractPiece>},
    {0x9140, 0xF1F8, {6}, ToRegister<uint16_t, SubtractPiece>},
    {0x9180, 0xF1F8, {8}, ToRegister<uint32_t, SubtractPiece>},
    {0x9108, 0xF1F8, {18}, BetweenMemories<uint8_t, SubtractPiece>},
    {0x9148, 0xF1F8, {18}, BetweenMemories<uint16_t, SubtractPiece>},
    {0x9188, 0xF1F8, {30}, BetweenMemories<uint32_t, SubtractPiece>},
    {0xC100, 0xF1F8, {6}, ToRegister<uint8_t, AddDecimal>},
    {0xC108, 0xF1F8, {18}, BetweenMemories<uint8_t, AddDecimal>},
    {0x8100, 0xF1F8, {6}, ToRegister<uint8_t, SubtractDecimal>},
    {0x8108, 0xF1F8, {18}, BetweenMemories<uint8_t, SubtractDecimal>},

    {0xB000, 0xF1C0, {4, 4, &kOperand}, CompareRegister<uint8_t>},
    {0xB040, 0xF1C0, {4, 4, &kOperand}, CompareRegister<uint16_t>},
    {0xB080, 0xF1C0, {6, 6, &kLongOperand}, CompareRegister<uint32_t>},
    {0xB0C0, 0xF1C0, {6, 6, &kOperand}, CompareAddress<uint16_t>},
    {0xB1C0, 0xF1C0, {6, 6, &kLongOperand}, CompareAddress<uint32_t>},
    {0xB108, 0xF1F8, {12}, CompareMemories<uint8_t>},
    {0xB148, 0xF1F8, {12}, CompareMemories<uint16_t>},
    {0xB188, 0xF1F8, {20}, CompareMemories<uint32_t>},

    {0x4400, 0xFFC0, {4, 8, &kOperand}, FromZero<uint8_t, Subtract>},
    {0x4440, 0xFFC0, {4, 8, &kOperand}, FromZero<uint16_t, Subtract>},
    {0x4480, 0xFFC0, {6, 12, &kLongOperand}, FromZero<uint32_t, Subtract>},
    {0x4000, 0xFFC0, {4, 8, &kOperand}, FromZero<uint8_t, SubtractPiece>},
    {0x4040, 0xFFC0, {4, 8, &kOperand}, FromZero<uint16_t, SubtractPiece>},
    {0x4080, 0xFFC0, {6, 12, &kLongOperand}, FromZero<uint32_t, SubtractPiece>},
    {0x4800, 0xFFC0, {6, 8, &kOperand}, FromZero<uint8_t, SubtractDecimal>},
    {0x4880, 0xFFF8, {4}, ExtendSign<uint8_t, uint16_t>},
    {0x48C0, 0xFFF8, {4}, ExtendSign<uint16_t, uint32_t>},

    {0xC0C0, 0xF1C0, {38, 38, &kOperand}, MultiplyUnsigned},
    {0xC1C0, 0xF1C0, {38, 38, &kOperand}, MultiplySigned},
    {0x80C0, 0xF1C0, {140, 140, &kOperand}, DivideUnsigned},
    {0x81C0, 0xF1C0, {158, 158, &kOperand}, DivideSigned},
    {0x4180, 0xF1C0, {10, 10, &kOperand}, CheckBounds},
};

}  // namespace

constinit const std::span<const Instruction> kArithmetic = kList;

}  // namespace trevask::sound
