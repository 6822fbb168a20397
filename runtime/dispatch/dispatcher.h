// Decides at every step what runs: native code in place of a routine, translated code, or the
// interpreter. RULES.md follows a processor's turn, and says what two players need alike in it.
#pragma once

#include <cstdint>

namespace trevask {
namespace machine {
struct SH2;
}

// The hook of both processors; `data` is the DispatcherState. True when it has run code. Otherwise
// the interpreter is to carry out the next instruction.
bool Dispatch(machine::SH2& cpu, uint64_t deadline, void* data);

}  // namespace trevask
