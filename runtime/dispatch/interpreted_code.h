// Carries out code without its translation, in the steps that the translation would take.
#pragma once

#include <cstdint>

#include "runtime/dispatch/dispatcher_state.h"

namespace trevask {

// Carries out an entry without its translation.
void Interpret(DispatcherState& state, machine::SH2& cpu, const Start& start, uint64_t deadline);

// Carries out what a function has left of a block when it overwrote itself: the turn may end only
// behind that.
void FinishBlock(DispatcherState& state, machine::SH2& cpu);

}  // namespace trevask
