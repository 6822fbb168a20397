// The record of the guest code that was reached, from which translated code is made. It is a text
// file that grows from run to run: a line for each block, its address and its bytes.
#pragma once

#include <cstdint>
#include <filesystem>

namespace trevask {

struct DispatcherState;
struct Region;

// Adds the blocks that can be reached from the code at the offset, though they never ran.
void DiscoverBlocks(DispatcherState& state, const Region& region, uint32_t offset);

// The same from every word of the work RAMs that points at what looks like code, if this run
// records blocks.
void DiscoverPointers();

// Adds the run's blocks to the file that the options name.
void SaveBlockDatabase(const DispatcherState& state);

// Adds to such a file what has run without a translation, and what can be reached from there.
void SaveUntranslatedBlocks(const std::filesystem::path& file);

}  // namespace trevask
