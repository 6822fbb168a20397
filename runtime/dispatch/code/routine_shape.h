// What can be told of code without having seen it run.
#pragma once

#include <cstdint>
#include <span>

namespace trevask {

// Whether a routine of just this length stands here: control that enters at its start leaves it
// only by calls, jumps through a register and returns, and what control doesn't reach are literals
// that the routine reads, or nothing.
bool IsRoutine(std::span<const uint8_t> code, uint32_t address);

// Whether control that enters the memory at the offset meets nothing but code.
bool LooksLikeCode(std::span<const uint8_t> memory, uint32_t offset);

}  // namespace trevask
