// What generated functions are written with: memory, cycles and the ways out.
#pragma once

#include <cstdint>

#include "runtime/machine/sh2_arithmetic.h"
#include "runtime/translated_code.h"

// A function that kept a run's members in memory would be slow, so nothing may stay a call.
#define ALWAYS_INLINE [[gnu::always_inline]] inline

namespace trevask {

// Accesses outside the work RAMs. A read extends the sign as T does.
template <typename T>
uint32_t ReadElsewhere(machine::SH2& cpu, uint32_t address, uint64_t cycles);
template <typename T>
void WriteElsewhere(machine::SH2& cpu, uint32_t address, uint32_t value, uint64_t cycles);

// A byte for each 64 bytes of the work RAMs, non-zero where translated code lies.
inline const uint8_t* WorkRamCodeLines() {
    return machine::g_codeMap + static_cast<size_t>(g_ramHigh - machine::g_codeBase) / 64;
}

constexpr int32_t Signed(uint32_t value) { return static_cast<int32_t>(value); }

// One run of a generated function on a processor. The function keeps the guest's registers in
// variables and writes them back before it ends or calls; only cycles are published on the way,
// since nothing that an access can reach looks at more.
//
// Addresses are those that the code was translated at; PC may stand in a mirror of them. `spent` is
// always the cost of the instructions since the last Spend. An access that returns true has raised
// an interrupt, and the function must end after the instruction, unless that is a delay slot.
class TranslatedRun {
  public:
    ALWAYS_INLINE TranslatedRun(machine::SH2& processor, uint64_t target, uint32_t address)
        : cpu(processor),
          deadline(target),
          mirror((processor.PC & kRegion) - (address & kRegion)),
          cycles(processor.cycles) {}

    ALWAYS_INLINE uint32_t At(uint32_t address) const { return address + mirror; }
    ALWAYS_INLINE void Spend(uint32_t spent) { cycles += spent; }

    template <typename T>
    ALWAYS_INLINE bool Load(uint32_t& value, uint32_t address, uint32_t spent) {
        uint32_t offset;
        if (FindInRam<T>(address, offset)) [[likely]] {
            value = static_cast<uint32_t>(FromRam<T>(offset));
            return false;
        }
        value = ReadElsewhere<T>(cpu, address, cycles + spent);
        cycles = cpu.cycles - spent;
        return cpu.irqPending;
    }
    template <typename T>
    ALWAYS_INLINE uint32_t Read(uint32_t address, uint32_t spent) {
        uint32_t value;
        Load<T>(value, address, spent);
        return value;
    }
    // From beside the code itself.
    template <typename T>
    ALWAYS_INLINE uint32_t Literal(uint32_t address) const {
        uint32_t offset = 0;
        FindInRam<T>(address, offset);
        return static_cast<uint32_t>(FromRam<T>(offset));
    }

    template <typename T>
    ALWAYS_INLINE bool Store(uint32_t address, uint32_t value, uint32_t spent) {
        ++stores;
        uint32_t offset;
        if (FindInRam<T>(address, offset)) [[likely]] {
            if constexpr (sizeof(T) == 1) ram[offset] = static_cast<uint8_t>(value);
            if constexpr (sizeof(T) == 2) Store16(ram + offset, static_cast<uint16_t>(value));
            if constexpr (sizeof(T) == 4) Store32(ram + offset, value);
            if (codeLines[offset / 64] != 0) [[unlikely]]
                ++machine::g_codeEpoch;
            return false;
        }
        WriteElsewhere<T>(cpu, address, value, cycles + spent);
        return cpu.irqPending;
    }

    template <typename T>
    ALWAYS_INLINE void MultiplyAdd(uint32_t& n, uint32_t& m, uint32_t& low, uint32_t& high,
                                   uint32_t spent) {
        const int64_t first = Signed(Read<T>(n, spent));
        n += sizeof(T);
        const int64_t product = first * Signed(Read<T>(m, spent));
        m += sizeof(T);
        const uint64_t before = uint64_t{high} << 32 | low;
        const bool saturates = cpu.SR & kSaturates;
        const uint64_t sum = sizeof(T) == 2 ? machine::AddWordProduct(
                                                  before, static_cast<int32_t>(product), saturates)
                                            : machine::AddLongProduct(before, product, saturates);
        low = static_cast<uint32_t>(sum);
        high = static_cast<uint32_t>(sum >> 32);
    }
    ALWAYS_INLINE uint32_t TestAndSet(uint32_t address, uint32_t spent) {
        const uint32_t value = Read<uint8_t>(address, spent);
        Store<uint8_t>(address, value | 0x80, spent);
        return value == 0;
    }
    ALWAYS_INLINE void SetStatus(uint32_t value) {
        cpu.SR = value & machine::kStatusMask;
        cpu.irqPending = (value >> 4 & 15) < cpu.pendingLevel;
    }

    // Ends the run with the processor at `pc`. `loaded` is the register that the last instruction
    // got from memory.
    ALWAYS_INLINE void Leave(uint32_t pc, uint32_t spent, uint8_t loaded = kNoRegister) {
        cpu.PC = pc;
        cpu.cycles = cycles + spent;
        cpu.acceptIrq = 1;
        cpu.lastLoadedReg = loaded;
        machine::g_activity += stores;
        stores = 0;
    }
    ALWAYS_INLINE bool Late() const { return cycles >= deadline; }

    // Runs the guest routine at which the last Leave has put the processor. True when it came back
    // to the return address, and the function goes on there.
    ALWAYS_INLINE bool Call(int entry, uint32_t returnAddress) {
        const Callee callee = BeginCall(cpu, deadline);
        if (!callee.function) [[unlikely]]
            return false;
        callee.function(cpu, deadline, static_cast<uint32_t>(callee.entry));
        const bool cameBack = EndCall(cpu, deadline, entry, At(returnAddress));
        cycles = cpu.cycles;
        return cameBack;
    }

    // A loop that only looks at memory goes round without change until something else writes there.
    // These stand at its head and at its end.
    ALWAYS_INLINE void StartWaiting() { activity = machine::g_activity; }
    ALWAYS_INLINE void GoOnWaiting(uint32_t cost) {
        if (machine::g_activity != activity || Late()) return;
        cycles += (deadline - cycles + cost - 1) / cost * cost;
    }
    // DT and a BF back to it, as often as time allows.
    ALWAYS_INLINE void CountDown(uint32_t& n) {
        constexpr uint32_t kCost = 3;
        const uint64_t most = Late() ? 1 : (deadline - cycles + kCost - 1) / kCost;
        const uint64_t left = uint64_t{n - 1} + 1;  // Zero counts through all values.
        const uint64_t rounds = left < most ? left : most;
        n -= static_cast<uint32_t>(rounds);
        cycles += rounds * kCost;
    }

  private:
    static constexpr uint32_t kRegion = 0xFFF00000, kRamSize = 0x100000;
    static constexpr uint32_t kSaturates = 2;  // In SR.
    static constexpr uint8_t kNoRegister = 255;

    // The place of an address in the work RAMs, of which the low one follows the high one.
    template <typename T>
    ALWAYS_INLINE static bool FindInRam(uint32_t address, uint32_t& offset) {
        offset = address & (kRamSize - sizeof(T));
        if ((address & 0xC6000000) == 0x06000000) [[likely]]
            return true;
        offset += kRamSize;
        return (address & 0xC7F00000) == 0x00200000;
    }
    template <typename T>
    ALWAYS_INLINE T FromRam(uint32_t offset) const {
        const uint8_t* bytes = ram + offset;
        if constexpr (sizeof(T) == 1) return static_cast<T>(*bytes);
        if constexpr (sizeof(T) == 2) return static_cast<T>(Load16(bytes));
        if constexpr (sizeof(T) == 4) return static_cast<T>(Load32(bytes));
    }

    machine::SH2& cpu;
    const uint64_t deadline;
    const uint32_t mirror;
    uint64_t cycles;
    uint64_t stores = 0;
    uint64_t activity = 0;
    uint8_t* const ram = g_ramHigh;
    const uint8_t* const codeLines = WorkRamCodeLines();
};

#undef ALWAYS_INLINE

}  // namespace trevask
