// Instructions that carry data and addresses from place to place.
#include <utility>

#include "runtime/sound/m68k_instructions.h"
#include "runtime/sound/m68k_operands.h"

namespace trevask::sound {

namespace {

constexpr ModeCycles kLoadedAddress = {0, 0, 4, 0, 0, 8, 12, 8, 12, 8, 12, 0};
constexpr ModeCycles kPushedAddress = {0, 0, 12, 0, 0, 16, 20, 16, 20, 16, 20, 0};
constexpr ModeCycles kStoredRegisters = {0, 0, 8, 0, 8, 12, 14, 12, 16, 0, 0, 0};
constexpr ModeCycles kLoadedRegisters = {0, 0, 16, 12, 0, 20, 22, 20, 24, 20, 22, 0};

uint32_t& Register(M68K& cpu, uint32_t number) {
    return number < 8 ? cpu.D[number] : cpu.A[number - 8];
}

template <typename T>
void Move(M68K& cpu, uint16_t opcode) {
    const T value = LoadSource<T>(cpu, opcode);
    Operand<T>(cpu, opcode >> 6 & 7, HighRegister(opcode)).Store(value);
    SetLogicFlags<T>(cpu, value);
}

template <typename T>
void MoveAddress(M68K& cpu, uint16_t opcode) {
    cpu.A[HighRegister(opcode)] = Extend(LoadSource<T>(cpu, opcode));
}

void MoveQuick(M68K& cpu, uint16_t opcode) {
    const uint32_t value = static_cast<int8_t>(opcode);
    cpu.D[HighRegister(opcode)] = value;
    SetLogicFlags(cpu, value);
}

template <typename T>
void StoreRegisters(M68K& cpu, uint16_t opcode) {
    const uint16_t list = cpu.Fetch();
    const uint32_t base = LowRegister(opcode);
    const bool falling = Mode(opcode) == 4;
    uint32_t address = falling ? cpu.A[base] : Locate(cpu, Mode(opcode), base, 0);
    for (uint32_t bit = 0; bit < 16; ++bit) {
        if (!(list >> bit & 1)) continue;
        cpu.cycles += 2 * sizeof(T);
        if (falling) {
            address -= sizeof(T);
            cpu.memory.Write<T>(address, Register(cpu, 15 - bit));
        } else {
            cpu.memory.Write<T>(address, Register(cpu, bit));
            address += sizeof(T);
        }
    }
    if (falling) cpu.A[base] = address;
}

template <typename T>
void LoadRegisters(M68K& cpu, uint16_t opcode) {
    const uint16_t list = cpu.Fetch();
    const uint32_t base = LowRegister(opcode);
    uint32_t address = Locate(cpu, Mode(opcode), base, 0);
    for (uint32_t number = 0; number < 16; ++number) {
        if (!(list >> number & 1)) continue;
        cpu.cycles += 2 * sizeof(T);
        Register(cpu, number) = Extend(cpu.memory.Read<T>(address));
        address += sizeof(T);
    }
    if (Mode(opcode) == 3) cpu.A[base] = address;
}

// MOVEP: to and from a device that has only one half of the data lines, a byte at every second
// address.
template <typename T>
void StorePeripheral(M68K& cpu, uint16_t opcode) {
    uint32_t address = cpu.A[LowRegister(opcode)] + Extend(cpu.Fetch());
    for (int shift = kBits<T> - 8; shift >= 0; shift -= 8, address += 2) {
        cpu.memory.Write<uint8_t>(address, cpu.D[HighRegister(opcode)] >> shift);
    }
}

template <typename T>
void LoadPeripheral(M68K& cpu, uint16_t opcode) {
    uint32_t address = cpu.A[LowRegister(opcode)] + Extend(cpu.Fetch());
    uint32_t value = 0;
    for (uint32_t byte = 0; byte < sizeof(T); ++byte, address += 2) {
        value = value << 8 | cpu.memory.Read<uint8_t>(address);
    }
    ReplaceLow<T>(cpu.D[HighRegister(opcode)], value);
}

void LoadAddress(M68K& cpu, uint16_t opcode) {
    cpu.A[HighRegister(opcode)] = Locate(cpu, Mode(opcode), LowRegister(opcode), 0);
}

void PushAddress(M68K& cpu, uint16_t opcode) {
    cpu.Push<uint32_t>(Locate(cpu, Mode(opcode), LowRegister(opcode), 0));
}

void ExchangeData(M68K& cpu, uint16_t opcode) {
    std::swap(cpu.D[HighRegister(opcode)], cpu.D[LowRegister(opcode)]);
}

void ExchangeAddresses(M68K& cpu, uint16_t opcode) {
    std::swap(cpu.A[HighRegister(opcode)], cpu.A[LowRegister(opcode)]);
}

void ExchangeBoth(M68K& cpu, uint16_t opcode) {
    std::swap(cpu.D[HighRegister(opcode)], cpu.A[LowRegister(opcode)]);
}

void SwapHalves(M68K& cpu, uint16_t opcode) {
    uint32_t& data = cpu.D[LowRegister(opcode)];
    data = data << 16 | data >> 16;
    SetLogicFlags(cpu, data);
}

void Link(M68K& cpu, uint16_t opcode) {
    uint32_t& frame = cpu.A[LowRegister(opcode)];
    const uint32_t displacement = Extend(cpu.Fetch());
    cpu.Push<uint32_t>(frame);
    frame = cpu.A[7];
    cpu.A[7] += displacement;
}

void Unlink(M68K& cpu, uint16_t opcode) {
    uint32_t& frame = cpu.A[LowRegister(opcode)];
    cpu.A[7] = frame;
    frame = cpu.Pop<uint32_t>();
}

void StoreUserStack(M68K& cpu, uint16_t opcode) { cpu.A[LowRegister(opcode)] = cpu.otherSP; }

void LoadUserStack(M68K& cpu, uint16_t opcode) { cpu.otherSP = cpu.A[LowRegister(opcode)]; }

constexpr Instruction kList[] = {
    {0x1000, 0xF000, {4, 4, &kOperand, &kOperand}, Move<uint8_t>},
    {0x3000, 0xF000, {4, 4, &kOperand, &kOperand}, Move<uint16_t>},
    {0x2000, 0xF000, {4, 4, &kLongOperand, &kLongOperand}, Move<uint32_t>},
    {0x1040, 0xF1C0, {4, 4, &kOperand}, MoveAddress<uint8_t>},
    {0x3040, 0xF1C0, {4, 4, &kOperand}, MoveAddress<uint16_t>},
    {0x2040, 0xF1C0, {4, 4, &kLongOperand}, MoveAddress<uint32_t>},
    {0x7000, 0xF000, {4}, MoveQuick},
    {0x4880, 0xFFC0, {0, 0, &kStoredRegisters}, StoreRegisters<uint16_t>},
    {0x48C0, 0xFFC0, {0, 0, &kStoredRegisters}, StoreRegisters<uint32_t>},
    {0x4C80, 0xFFC0, {0, 0, &kLoadedRegisters}, LoadRegisters<uint16_t>},
    {0x4CC0, 0xFFC0, {0, 0, &kLoadedRegisters}, LoadRegisters<uint32_t>},
    {0x0108, 0xF1F8, {16}, LoadPeripheral<uint16_t>},
    {0x0148, 0xF1F8, {24}, LoadPeripheral<uint32_t>},
    {0x0188, 0xF1F8, {16}, StorePeripheral<uint16_t>},
    {0x01C8, 0xF1F8, {24}, StorePeripheral<uint32_t>},
    {0x41C0, 0xF1C0, {0, 0, &kLoadedAddress}, LoadAddress},
    {0x4840, 0xFFC0, {0, 0, &kPushedAddress}, PushAddress},
    {0xC140, 0xF1F8, {6}, ExchangeData},
    {0xC148, 0xF1F8, {6}, ExchangeAddresses},
    {0xC188, 0xF1F8, {6}, ExchangeBoth},
    {0x4840, 0xFFF8, {4}, SwapHalves},
    {0x4E50, 0xFFF8, {16}, Link},
    {0x4E58, 0xFFF8, {12}, Unlink},
    {0x4E60, 0xFFF8, {4}, LoadUserStack},
    {0x4E68, 0xFFF8, {4}, StoreUserStack},
};

}  // namespace

constinit const std::span<const Instruction> kMoves = kList;

}  // namespace trevask::sound
