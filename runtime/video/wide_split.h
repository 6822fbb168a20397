#pragma once

#include <cstdint>

namespace trevask::video {

// Rows of a normal layer whose left and right parts belong at the edges of a widened picture.
struct WideSplit {
    uint32_t layer;  // 0 to 3 = NBG0 to NBG3.
    uint32_t firstRow, endRow;
    uint32_t leftWidth;
    uint32_t rightStart;
};

}  // namespace trevask::video
