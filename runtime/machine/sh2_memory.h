// The way of every guest memory access that the interpreter and the slow paths share: high work RAM
// at once, all else out of line. Inline, since every load, store and fetch passes here.
#pragma once

#include <cstdint>

#include "runtime/bytes.h"
#include "runtime/machine/machine.h"
#include "runtime/machine/sh2.h"
#include "runtime/machine/sh2_probes.h"

namespace trevask::machine {

// High work RAM and its mirrors, in the cached and the cache-through area alike.
constexpr bool InHighRam(uint32_t address) { return (address & 0xC6000000) == 0x06000000; }

uint32_t ReadOutside(SH2& cpu, uint32_t address, uint32_t width);
void WriteOutside(SH2& cpu, uint32_t address, uint32_t value, uint32_t width);

template <typename T>
inline T Load(SH2& cpu, uint32_t address) {
    if (!InHighRam(address)) [[unlikely]] {
        return static_cast<T>(ReadOutside(cpu, address, sizeof(T)));
    }
    const uint8_t* bytes = &cpu.machine.highRam[address & (kWorkRamSize - sizeof(T))];
    if constexpr (sizeof(T) == 1) return *bytes;
    if constexpr (sizeof(T) == 2) return Load16(bytes);
    if constexpr (sizeof(T) == 4) return Load32(bytes);
}

template <typename T>
inline void Store(SH2& cpu, uint32_t address, T value) {
    ++g_activity;
    if (g_probeStores) [[unlikely]] {
        ProbeStore(cpu, address & ~static_cast<uint32_t>(sizeof(T) - 1), value, sizeof(T));
    }
    if (!InHighRam(address)) [[unlikely]]
        return WriteOutside(cpu, address, value, sizeof(T));
    uint8_t* bytes = &cpu.machine.highRam[address & (kWorkRamSize - sizeof(T))];
    if constexpr (sizeof(T) == 1) *bytes = value;
    if constexpr (sizeof(T) == 2) Store16(bytes, value);
    if constexpr (sizeof(T) == 4) Store32(bytes, value);
    BumpCodeEpoch(bytes);
}

}  // namespace trevask::machine
