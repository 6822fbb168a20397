// How a word of the frame buffer is divided, by the VDP2's sprite type.
#pragma once

#include <cstdint>

namespace trevask::video {

struct SpriteFormat {
    uint8_t colorBits;
    uint8_t priorityShift, priorityBits;
    bool topBit;  // The word's top bit is a shadow or window bit.
};

inline constexpr SpriteFormat kSpriteFormats[16] = {
    {11, 14, 2, false}, {11, 13, 3, false}, {11, 14, 1, true}, {11, 13, 2, true},
    {10, 13, 2, true},  {11, 12, 3, true},  {10, 12, 3, true}, {9, 12, 3, true},
    {7, 7, 1, false},   {6, 7, 1, false},   {6, 6, 2, false},  {6, 0, 0, false},
    {8, 7, 1, false},   {8, 7, 1, false},   {8, 6, 2, false},  {8, 0, 0, false},
};

}  // namespace trevask::video
