// Gouraud shading as the VDP1 does it. It is stepped at every point of a shaded line, so it is
// inline, and the three channels stand side by side in one word and are worked on together.
#pragma once

#include <cstdint>
#include <cstdlib>

#include "runtime/video/vdp1_commands.h"

namespace trevask::video {

// Steps evenly from one colour to another over a number of points.
class GouraudWalk {
  public:
    GouraudWalk() = default;

    GouraudWalk(Color555 from, Color555 to, int32_t points) {
        for (int channel = 0; channel < 3; ++channel) {
            AddChannel(channel * kLaneBits, from >> 5 * channel & 31, to >> 5 * channel & 31,
                       points);
        }
    }

    Color555 Color() const { return Pack(value); }

    // Adds the present colour to `color`, 16 being neutral, and keeps its top bit.
    Color555 Shade(Color555 color) const {
        const uint64_t sum = Spread(color) + value + (64 - 16) * kOnes;
        const uint64_t above0 = sum >> 6 & kOnes, above31 = sum >> 5 & kOnes;
        return Pack((sum | above31 * 31) & above0 * 31) | (color & 0x8000);
    }

    void Step() {
        // A lane that falls below zero borrows its guard bit; adding the divisor gives it back.
        error -= rest;
        const uint64_t borrowed = ~error >> kGuardBit & kOnes;
        const uint64_t lanes = (borrowed << kGuardBit) - borrowed;
        error += divisor & lanes;
        value += whole + (borrowed & rising) - (borrowed & falling);
    }

    // The same as so many steps.
    void Skip(int32_t points) {
        value += whole * points;
        for (int channel = 0; channel < 3; ++channel) SkipChannel(channel * kLaneBits, points);
    }

  private:
    static constexpr int kLaneBits = 21;
    static constexpr int kGuardBit = kLaneBits - 1;
    static constexpr uint64_t kOnes = 1 | 1ull << kLaneBits | 1ull << 2 * kLaneBits;

    static uint64_t Spread(Color555 color) {
        return color * (1 | 1ull << 16 | 1ull << 32) & 31 * kOnes;
    }
    static Color555 Pack(uint64_t lanes) { return (lanes | lanes >> 16 | lanes >> 32) & 0x7FFF; }

    void AddChannel(int shift, int32_t from, int32_t to, int32_t points);
    void SkipChannel(int shift, int32_t points);

    uint64_t value = 0;
    uint64_t whole = 0;                // Added at every step.
    uint64_t rising = 0, falling = 0;  // The lanes that move by one more when `error` runs out.
    uint64_t error = kOnes << kGuardBit, rest = 0, divisor = 0;
};

inline void GouraudWalk::AddChannel(int shift, int32_t from, int32_t to, int32_t points) {
    const int32_t sign = to < from ? -1 : 1;
    const int32_t down = to < from;
    const int32_t distance = std::abs(to - from);
    const bool gentle = distance < points;  // Less than one value for each point.
    const int32_t steps = gentle ? 2 * points - 2 : 2 * points;
    if (steps == 0) {
        value += static_cast<uint64_t>(from) << shift;
        return;
    }
    const int32_t growth = gentle ? 2 * distance : 2 * distance + 2;
    int32_t start = gentle ? down - points : distance - 2 * points - down + 1;
    if (start >= 0) {
        const int32_t ahead = start / steps + 1;
        from += ahead * sign;
        start -= ahead * steps;
    }
    value += static_cast<uint64_t>(from) << shift;
    whole += static_cast<uint64_t>(static_cast<int64_t>(growth / steps * sign)) << shift;
    (down ? falling : rising) |= 1ull << shift;
    error += static_cast<uint64_t>(-start - 1) << shift;
    rest += static_cast<uint64_t>(growth % steps) << shift;
    divisor += static_cast<uint64_t>(steps) << shift;
}

inline void GouraudWalk::SkipChannel(int shift, int32_t points) {
    constexpr uint64_t kLane = (1 << kGuardBit) - 1;
    const int64_t steps = divisor >> shift & kLane;
    const int64_t missing = points * static_cast<int64_t>(rest >> shift & kLane) -
                            static_cast<int64_t>(error >> shift & kLane);
    const int64_t moves = missing > 0 ? (missing + steps - 1) / steps : 0;
    const int64_t grown = moves * steps - points * static_cast<int64_t>(rest >> shift & kLane);
    error += static_cast<uint64_t>(grown) << shift;
    value += moves * (rising >> shift & 1) << shift;
    value -= moves * (falling >> shift & 1) << shift;
}

}  // namespace trevask::video
