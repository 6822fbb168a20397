#pragma once

#include <cstdint>
#include <vector>

#include "duel/people_table.h"

namespace duel {

// The file of a picture as the disc has them: 224 rows of 512 pixels, of which 352 are seen.
std::vector<uint8_t> Portrait(const Person& person);

}  // namespace duel
