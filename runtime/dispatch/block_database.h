// The record of the guest code that was reached, from which translated code is made.
#pragma once

#include <cstdint>

namespace trevask {

struct DispatcherState;
struct Region;

// Adds the blocks that can be reached from the code at the offset.
void DiscoverBlocks(DispatcherState& state, const Region& region, uint32_t offset);

}  // namespace trevask
