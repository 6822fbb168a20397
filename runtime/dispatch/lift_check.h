// Proves native rewrites against the routines that they replace.
#pragma once

#include <cstdint>

#include "runtime/lift.h"

namespace trevask {
namespace machine {
struct SH2;
}
struct DispatcherState;

struct LiftCheckCounts {
    uint64_t calls = 0;
};

// Carries out the call of a rewrite on which the processor stands. False when the rewrite declines.
bool CheckLift(DispatcherState& state, machine::SH2& cpu, const Lift& lift,
               LiftCheckCounts& counts);

}  // namespace trevask
