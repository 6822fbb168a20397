// Which blocks are translated together, as one function.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "tools/translator/guest_code.h"

namespace translator {

// The blocks of a function by their places in the list: its start, then the others by address.
using Group = std::vector<size_t>;

// A group starts where nothing but a call or a jump leads, and holds what can be reached from there
// without leaving the guest's function. The blocks are in order. Groups come in the order of their
// starts, at most one for each block.
std::vector<Group> GroupBlocks(std::span<const Block> blocks, std::span<const uint32_t> syncPoints);

}  // namespace translator
