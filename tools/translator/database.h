// The block database: guest code that was reached, as text.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "tools/translator/guest_code.h"

namespace translator {

// The blocks of a database's text. Lines that hold none are left out, and `complaints` says why.
// Each is a whole block by the rules by which the runtime cuts them.
std::vector<Block> ReadBlocks(std::string_view text, std::span<const uint32_t> syncPoints,
                              std::vector<std::string>& complaints);

}  // namespace translator
