// Makes the dispatcher's entries of what the translator has written.
#pragma once

#include <span>

namespace trevask {

struct BlockTable;
struct DispatcherState;

void AddGeneratedCode(DispatcherState& state, std::span<const BlockTable> tables);

}  // namespace trevask
