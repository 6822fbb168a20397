#include "port/window/screen/resize.h"

#include <algorithm>
#include <array>

namespace port {
namespace {

// The columns or rows that one of the new picture stands for.
struct Range {
    uint32_t first, end;
};

std::vector<Range> Ranges(uint32_t size, uint32_t newSize) {
    std::vector<Range> ranges(newSize);
    for (uint32_t i = 0; i < newSize; ++i) {
        const uint32_t first = size * i / newSize;
        ranges[i] = {first, std::max(first + 1, size * (i + 1) / newSize)};
    }
    return ranges;
}

uint32_t Mean(const std::vector<uint32_t>& pixels, uint32_t width, Range rows, Range columns) {
    std::array<uint32_t, 4> sums = {};
    for (uint32_t row = rows.first; row < rows.end; ++row) {
        for (uint32_t column = columns.first; column < columns.end; ++column) {
            const uint32_t pixel = pixels[size_t{row} * width + column];
            for (int i = 0; i < 4; ++i) sums[i] += pixel >> 8 * i & 0xFF;
        }
    }
    const uint32_t count = (rows.end - rows.first) * (columns.end - columns.first);
    uint32_t mean = 0;
    for (int i = 0; i < 4; ++i) mean |= sums[i] / count << 8 * i;
    return mean;
}

}  // namespace

std::vector<uint32_t> Resize(const std::vector<uint32_t>& pixels, uint32_t width, uint32_t height,
                             uint32_t newWidth, uint32_t newHeight) {
    const std::vector<Range> columns = Ranges(width, newWidth);
    std::vector<uint32_t> resized(size_t{newWidth} * newHeight);
    auto out = resized.begin();
    for (const Range rows : Ranges(height, newHeight)) {
        const uint32_t* const row = &pixels[size_t{rows.first} * width];
        const bool oneRow = rows.end - rows.first == 1;
        for (const Range column : columns) {
            const bool onePixel = oneRow && column.end - column.first == 1;
            *out++ = onePixel ? row[column.first] : Mean(pixels, width, rows, column);
        }
    }
    return resized;
}

}  // namespace port
