// A processor's registers, to tell whether it has come back to where it was.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "runtime/machine/sh2.h"

namespace trevask {

struct Registers {
    std::array<uint32_t, 16> general;
    uint32_t pc, pr, gbr, vbr, macl, mach, sr;

    static Registers Of(const machine::SH2& cpu) {
        return {std::to_array(cpu.R), cpu.PC, cpu.PR, cpu.GBR, cpu.VBR, cpu.MACL, cpu.MACH, cpu.SR};
    }
    void PutInto(machine::SH2& cpu) const {
        std::ranges::copy(general, cpu.R);
        cpu.PC = pc;
        cpu.PR = pr;
        cpu.GBR = gbr;
        cpu.VBR = vbr;
        cpu.MACL = macl;
        cpu.MACH = mach;
        cpu.SR = sr;
    }
    // Most states differ in the PC already.
    bool AreThoseOf(const machine::SH2& cpu) const {
        return pc == cpu.PC && std::equal(general.begin(), general.end(), cpu.R) && pr == cpu.PR &&
               gbr == cpu.GBR && vbr == cpu.VBR && macl == cpu.MACL && mach == cpu.MACH &&
               sr == cpu.SR;
    }
};

}  // namespace trevask
