// The pads' words frame by frame, as text, so that a run can be played again exactly.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>

namespace port {

class Movie {
  public:
    using Pads = std::array<uint16_t, 2>;

    bool Load(const std::string& path);
    bool Save(const std::string& path) const;

    // The entry of exactly this frame, null when it has none.
    const Pads* At(uint64_t frame) const;
    // The words that hold at this frame, as one number with pad 1 in its low half.
    uint32_t InEffect(uint64_t frame) const;

    std::map<uint64_t, Pads> entries;
};

}  // namespace port
