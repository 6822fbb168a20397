// An error term as the VDP1 steps lines and edges with. It has 13 bits; kept at the top of a word,
// it wraps by itself. Inline, as every point of a line steps one.
#pragma once

#include <cstdint>

namespace trevask::video {

class Error13 {
  public:
    constexpr explicit Error13(int32_t value) : bits(static_cast<uint32_t>(value) << 19) {}

    int32_t Value() const { return Signed() >> 19; }

    void operator+=(Error13 other) { bits += other.bits; }
    void operator-=(Error13 other) { bits -= other.bits; }
    Error13 operator&(int32_t mask) const {
        Error13 masked = *this;
        masked.bits &= static_cast<uint32_t>(mask);
        return masked;
    }
    bool operator<=(Error13 other) const { return Signed() <= other.Signed(); }
    bool operator>=(Error13 other) const { return Signed() >= other.Signed(); }

  private:
    int32_t Signed() const { return static_cast<int32_t>(bits); }

    uint32_t bits;
};

}  // namespace trevask::video
