// How the VDP1 stretches or shrinks texels: across each line of a sprite, and rows over its lines.
// Inline, as every point takes a step.
#pragma once

#include <cstdint>
#include <cstdlib>

namespace trevask::video {

struct StretchWalk {
    int32_t index = 0;      // The texel of the present point.
    int32_t whole = 0;      // The way at every step,
    int32_t direction = 0;  // and one texel more whenever `error` reaches 0.
    int32_t error = -1, rest = 0, divisor = 0;

    StretchWalk() = default;

    // From one texel to another over a number of points, of which the first ones are skipped.
    StretchWalk(int32_t first, int32_t last, int32_t points, int32_t skipped = 0)
        : index(first), direction(last < first ? -1 : 1) {
        const int32_t forwards = last >= first;
        const int32_t distance = std::abs(last - first);
        const bool shrinks = distance >= points;
        const int32_t growth = shrinks ? 2 * distance + 2 : 2 * distance;
        divisor = shrinks ? 2 * points : 2 * points - 2;
        error =
            (shrinks ? forwards + distance - 2 * points : 1 - points - forwards) + skipped * growth;
        if (error >= 0) {
            const int32_t passed = error / divisor + 1;
            index += passed * direction;
            error -= passed * divisor;
        }
        rest = growth;
        if (growth >= divisor && divisor != 0) {
            whole = growth / divisor * direction;
            rest = growth % divisor;
        }
    }

    void Step() {
        error += rest;
        const int32_t more = ~(error >> 31);
        index += whole + (direction & more);
        error -= divisor & more;
    }
};

}  // namespace trevask::video
