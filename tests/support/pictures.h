// Pictures of the machine, and how two of them compare.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <vector>

namespace trevask::test {

struct Picture {
    std::vector<uint32_t> pixels;
    uint32_t width = 0, height = 0;
};

// Whether no channel differs by more than a step of the sprite processor's shades.
inline bool AreAlike(uint32_t a, uint32_t b) {
    constexpr int kStep = 8;
    for (int shift = 0; shift < 24; shift += 8) {
        const int difference = (a >> shift & 0xFF) - (b >> shift & 0xFF);
        if (std::abs(difference) > kStep) return false;
    }
    return true;
}

// Whether the picture has such a colour there or beside it.
inline bool IsNear(const std::vector<uint32_t>& picture, int width, uint32_t place,
                   uint32_t color) {
    const int height = static_cast<int>(picture.size()) / width;
    const int x = place % width, y = place / width;
    for (int ny = std::max(y - 1, 0); ny <= std::min(y + 1, height - 1); ++ny) {
        for (int nx = std::max(x - 1, 0); nx <= std::min(x + 1, width - 1); ++nx) {
            if (AreAlike(color, picture[ny * width + nx])) return true;
        }
    }
    return false;
}

}  // namespace trevask::test
