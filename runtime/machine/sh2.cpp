#include "runtime/machine/sh2.h"

#include <algorithm>

#include "runtime/machine/machine.h"
#include "runtime/machine/sh2_memory.h"

namespace trevask::machine {

uint64_t g_activity;
uint64_t g_hardware;
std::vector<HardwareWrite>* g_hardwareWrites;
uint64_t g_codeEpoch;
const uint8_t* g_codeBase;
uint8_t* g_codeMap;
size_t g_codeSize;

namespace {

constexpr uint32_t kPhysical = 0x07FFFFFF;
constexpr uint32_t kSoundAccessCycles = 39;

constexpr bool InLowRam(uint32_t address) { return (address & 0xC7F00000) == 0x00200000; }
constexpr bool InCacheRam(uint32_t address) { return address >> 29 == 0xC0000000 >> 29; }
constexpr bool InRegisters(uint32_t address) { return address >= 0xFFFFFE00; }

}  // namespace

SH2::SH2(Machine& board, bool isMaster) : machine(board), master(isMaster) { ResetUnits(); }

void SH2::Reset(bool) {
    std::fill(std::begin(R), std::end(R), 0);
    PR = GBR = VBR = MACL = MACH = 0;
    SR = 0xF0;  // All interrupts but the NMI are masked.
    irqPending = 0;
    acceptIrq = 1;
    inDelaySlot = 0;
    delayTarget = 0;
    yieldRequest = 0;
    cycles = 0;
    resumeEntry = 0;
    stopRequest = spinning = sleeping = 0;
    ResetUnits();

    g_activity += 2;
    g_hardware += 2;
    PC = machine.BusRead32(0);
    R[15] = machine.BusRead32(4);
}

uint8_t SH2::Read8(uint32_t address) { return Load<uint8_t>(*this, address); }
uint16_t SH2::Read16(uint32_t address) { return Load<uint16_t>(*this, address); }
uint32_t SH2::Read32(uint32_t address) { return Load<uint32_t>(*this, address); }
void SH2::Write8(uint32_t address, uint8_t value) { Store(*this, address, value); }
void SH2::Write16(uint32_t address, uint16_t value) { Store(*this, address, value); }
void SH2::Write32(uint32_t address, uint32_t value) { Store(*this, address, value); }

void SH2::SoundWait(uint32_t address) {
    if ((address & 0x07E00000) != 0x05A00000) return;
    cycles += kSoundAccessCycles;
    if (hostCallDepth != 0) machine.SoundCatchUp(cycles);
}

uint32_t ReadOutside(SH2& cpu, uint32_t address, uint32_t width) {
    ++g_activity;
    if (!InLowRam(address)) ++g_hardware;
    address &= ~(width - 1);
    if (address < 0x60000000) {
        cpu.SoundWait(address);
        const uint32_t physical = address & kPhysical;
        if (width == 1) return cpu.machine.BusRead8(physical);
        if (width == 2) return cpu.machine.BusRead16(physical);
        return cpu.machine.BusRead32(physical);
    }
    if (InCacheRam(address)) {
        const uint8_t* bytes = &cpu.cacheRam[address % sizeof cpu.cacheRam];
        return width == 1 ? *bytes : width == 2 ? Load16(bytes) : Load32(bytes);
    }
    return InRegisters(address) ? cpu.ReadRegister(address & 0x1FF, width) : 0;
}

void WriteOutside(SH2& cpu, uint32_t address, uint32_t value, uint32_t width) {
    const bool lowRam = InLowRam(address);
    address &= ~(width - 1);
    if (!lowRam) {
        ++g_hardware;
        if (g_hardwareWrites) g_hardwareWrites->push_back({address, value, width});
    }
    if (address < 0x40000000) {
        const uint32_t physical = address & kPhysical;
        if (width == 1) return cpu.machine.BusWrite8(physical, static_cast<uint8_t>(value));
        if (width == 2) return cpu.machine.BusWrite16(physical, static_cast<uint16_t>(value));
        return cpu.machine.BusWrite32(physical, value);
    }
    if (InCacheRam(address)) {
        uint8_t* bytes = &cpu.cacheRam[address % sizeof cpu.cacheRam];
        if (width == 1) *bytes = static_cast<uint8_t>(value);
        if (width == 2) Store16(bytes, static_cast<uint16_t>(value));
        if (width == 4) Store32(bytes, value);
    } else if (InRegisters(address)) {
        cpu.WriteRegister(address & 0x1FF, width, value);
    }
}

}  // namespace trevask::machine
