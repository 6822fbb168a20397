// Writes the sets of generated code, each a source file, and the table of all sets.
#pragma once

#include <cstddef>
#include <string>

#include "tools/translator/program.h"

namespace translator {

inline constexpr size_t kBlocksInSet = 400;

inline size_t SetCount(const Program& program) {
    return (program.blocks.size() + kBlocksInSet - 1) / kBlocksInSet;
}

std::string WriteSet(const Program& program, size_t set);
std::string WriteTables(size_t setCount);

}  // namespace translator
