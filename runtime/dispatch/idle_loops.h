// Recognizes processors that wait: back in the same state with nothing stored, read from the
// hardware or raised in between.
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
    // Most states differ in the PC already.
    bool AreThoseOf(const machine::SH2& cpu) const {
        return pc == cpu.PC && std::equal(general.begin(), general.end(), cpu.R) && pr == cpu.PR &&
               gbr == cpu.GBR && vbr == cpu.VBR && macl == cpu.MACL && mach == cpu.MACH &&
               sr == cpu.SR;
    }
};

// Tells the scheduler whether a processor waits, over any number of its spans.
class IdleSnapshot {
  public:
    void Look(machine::SH2& cpu) {
        if (activity != machine::g_activity) {
            activity = machine::g_activity;
            Renew(cpu);
            cpu.spinning = 0;
        } else if (registers.AreThoseOf(cpu)) {
            cpu.spinning = 1;
        } else if (++misses > kMostMisses) {
            Renew(cpu);
        }
    }

  private:
    static constexpr uint32_t kMostMisses = 256;

    void Renew(const machine::SH2& cpu) {
        registers = Registers::Of(cpu);
        misses = 0;
    }

    uint64_t activity = ~uint64_t{0};
    Registers registers = {};
    uint32_t misses = 0;
};

// Skips the turns of a waiting loop: with the state of some earlier turn come back, all that
// follows is known up to the deadline. The earlier turn is renewed after 1, 2, 4, 8... turns, so a
// loop that works pays next to nothing.
class TurnSkipper {
  public:
    // To be called at the same place of each turn. Stays below the deadline, so that the last turn
    // ends as it would have.
    void Turn(machine::SH2& cpu, uint64_t deadline) {
        if (turns == renewal) {
            renewal *= 2;
            activity = machine::g_activity;
            cycles = cpu.cycles;
            registers = Registers::Of(cpu);
        } else if (activity == machine::g_activity && cpu.cycles < deadline &&
                   registers.AreThoseOf(cpu)) {
            const uint64_t period = cpu.cycles - cycles;
            cpu.cycles += (deadline - 1 - cpu.cycles) / period * period;
        }
        ++turns;
    }

  private:
    uint64_t turns = 1, renewal = 1;
    uint64_t activity, cycles;
    Registers registers;
};

}  // namespace trevask
