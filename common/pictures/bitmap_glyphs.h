// The two built-in fonts, a byte a column with the top row in bit 0.
#pragma once

#include <array>
#include <cstdint>

namespace port {

// 5 by 7 dots, and an eighth row for what hangs below the line.
struct Glyph {
    std::array<uint8_t, 5> columns;
    std::array<uint8_t, 5>
        above;  // The two rows above the cell, where capitals wear their accents.
};

// A question mark for what the font lacks.
Glyph TextGlyph(char32_t code);

}  // namespace port

namespace ostrel {

// 3 by 5 dots, capitals only.
const std::array<uint8_t, 3>& TinyGlyph(char32_t code);

}  // namespace ostrel
