// All guest code that is translated together.
#pragma once

#include <cstdint>
#include <vector>

#include "tools/translator/grouping.h"
#include "tools/translator/guest_code.h"

namespace translator {

struct Program {
    std::vector<Block> blocks;  // In order, none twice.
    std::vector<Group> groups;  // In the order of their starts, which are all different.
};

// What one database holds ran together, so groups are made of that alone: another one may be of
// another game, with other code at the same addresses.
Program Combine(std::vector<std::vector<Block>> databases, const std::vector<uint32_t>& syncPoints);

}  // namespace translator
