// A processor's own memory accesses, for host code that stands in for the guest's.
#pragma once

#include "runtime/machine/sh2.h"

namespace trevask {

struct Access {
    static uint8_t Read8(machine::SH2& cpu, uint32_t address) { return cpu.Read8(address); }
    static uint16_t Read16(machine::SH2& cpu, uint32_t address) { return cpu.Read16(address); }
    static uint32_t Read32(machine::SH2& cpu, uint32_t address) { return cpu.Read32(address); }
    static void Write8(machine::SH2& cpu, uint32_t address, uint8_t value) {
        cpu.Write8(address, value);
    }
    static void Write16(machine::SH2& cpu, uint32_t address, uint16_t value) {
        cpu.Write16(address, value);
    }
    static void Write32(machine::SH2& cpu, uint32_t address, uint32_t value) {
        cpu.Write32(address, value);
    }
};

}  // namespace trevask
