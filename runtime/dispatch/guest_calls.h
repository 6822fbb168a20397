// Runs translated code, and its guest calls as native calls.
#pragma once

#include <cstdint>

#include "runtime/dispatch/dispatcher_state.h"

namespace trevask {

void RunEntry(DispatcherState& state, machine::SH2& cpu, const Start& start, uint64_t deadline);

// Brings the counts of runs and of calls up to date.
void CountCalls(DispatcherState& state);

// What waits at the processor's PC: a function stopped midway, or the caller of a routine that has
// returned. No entry when there is neither, or when its code is no longer there.
Start TakeUp(DispatcherState& state, machine::SH2& cpu);

}  // namespace trevask
