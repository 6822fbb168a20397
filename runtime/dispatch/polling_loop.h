// Recognizes loops in which a processor only polls, and spares the other one the stops for it.
#pragma once

#include <array>
#include <cstdint>

#include "runtime/dispatch/idle_loops.h"
#include "runtime/machine/sh2.h"

namespace trevask {

struct DispatcherState;

// A block that leads back to its own start, changes nothing, and reads only work RAM or the
// processor's own timer. As long as it reads the same, each turn of the processor goes round it
// without a trace, and need not be run at all.
class PollingLoop {
  public:
    // Whether the processor would go round such a loop now.
    bool Holds(DispatcherState& state, machine::SH2& cpu) {
        if (codeEpoch != machine::g_codeEpoch) Forget();
        return !cpu.irqPending && MayBeginAt(cpu.PC) && (StillHolds(cpu) || Find(state, cpu));
    }
    bool MayBeginAt(uint32_t pc) const {
        return codeEpoch != machine::g_codeEpoch || otherCode[pc / 2 % otherCode.size()] != pc;
    }
    uint32_t Cycles() const { return cycles; }

  private:
    struct Word {
        const uint8_t* place;
        uint32_t value;
        bool IsTheSame() const;
    };

    void Forget() {
        codeEpoch = machine::g_codeEpoch;
        cycles = 0;
        otherCode.fill(~0u);
    }
    bool StillHolds(const machine::SH2& cpu) const;
    bool Find(DispatcherState& state, machine::SH2& cpu);
    bool GoRound(machine::SH2& cpu, uint32_t length);
    bool Note(const machine::SH2& cpu, uint32_t address);

    uint64_t codeEpoch = 0;
    std::array<uint32_t, 32> otherCode = {};  // Where no such loop begins.
    uint32_t cycles = 0;                      // Of each time round; 0 for no loop.
    Registers registers = {};
    std::array<Word, 4> words = {};
    uint32_t wordCount = 0;
    bool readsTimer = false;
    uint8_t timerStatus = 0;
};

}  // namespace trevask
