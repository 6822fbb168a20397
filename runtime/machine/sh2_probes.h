// Debugging records of what the processors store and call, switched on by environment variables:
// TREVASK_WRITERS=LOW-HIGH counts the writers of a range of physical addresses,
// TREVASK_WATCH_WRITE=ADDRESS reports each 32-bit store to one address,
// TREVASK_CALL_GRAPH=FILE counts caller and callee of each call that the interpreter carries out.
#pragma once

#include <cstdint>

namespace trevask::machine {

struct SH2;

extern const bool g_probeStores;
extern const bool g_probeCalls;

// The address is aligned to the width.
void ProbeStore(const SH2& cpu, uint32_t address, uint32_t value, uint32_t width);
void ProbeCall(const SH2& cpu, uint32_t target);

}  // namespace trevask::machine
