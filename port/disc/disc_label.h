// What a Saturn disc says of itself in the first sector of its system area.
#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace port {

class DiscImage;

// The texts have no blanks around them. What isn't printable, as the zeros that fill some discs'
// fields, counts as a blank.
struct DiscLabel {
    bool saturn = false;  // Else the rest may be anything.
    std::string product, version;
    std::string areas;  // Where it may run, a letter for each.
    std::string title;
};

DiscLabel ReadLabel(std::span<const uint8_t> systemArea);
// An empty one where no data track begins the disc.
DiscLabel ReadLabel(const DiscImage& image);

}  // namespace port
