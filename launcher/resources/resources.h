// Files that the program carries. The fonts are Inter's.
#pragma once

#include <cstdint>
#include <span>

namespace ostrel {

extern const std::span<const uint8_t> kFontRegular;
extern const std::span<const uint8_t> kFontSemibold;
// One cell of 48 by 36 a country, 16 to a row, in the order of the countries' codes.
extern const std::span<const uint8_t> kFlagsPng;

}  // namespace ostrel
