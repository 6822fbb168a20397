#include "runtime/video/vdp1_texture.h"

#include <algorithm>
#include <cstring>
#include <iterator>

#include "runtime/bytes.h"

namespace trevask::video {

namespace {

enum ColorMode { kBank16, kTable16, kBank64, kBank128, kBank256, kRgb };

}  // namespace

Texture::Texture(const uint8_t* vdp1Memory, const Command& command, bool odd)
    : memory(vdp1Memory),
      address(command.TextureAddress()),
      width(std::max<int32_t>(command.TextureWidth(), 1)),
      color(command.color),
      colorMode(command.ColorMode()),
      flipped(command.FlippedX()),
      oddHalf(odd),
      transparentFlag(command.mode & Command::kShowTransparent ? 0 : kHidden),
      endFlags(command.mode & Command::kNoEndCodes ? 0 : kHidden | kEndCode) {
    if (colorMode > kTable16 || !command.IsSprite()) return;
    for (uint32_t dot = 0; dot < 16; ++dot) {
        const uint32_t entry = (color * 8u + 2 * dot) & (kVdp1MemorySize - 2);
        palette[dot] = colorMode == kBank16 ? (color & 0xFFF0) | dot : Load16(memory + entry);
    }
    palette[0] |= transparentFlag;
    palette[15] |= endFlags;
}

const Texel* Texture::Decoded(int32_t row, bool half) {
    if (row == decodedRow && half == decodedHalf) return texels;
    decodedRow = row;
    decodedHalf = half;
    const Texel flags = DecodeRow(row);
    if (half) {
        for (int32_t i = 0; i < width / 2; ++i) texels[i] = texels[2 * i + oddHalf];
    } else if (flags & kEndCode) {
        MarkEnd();
    }
    return texels;
}

// Returns all flags that stand in the row.
Texel Texture::DecodeRow(int32_t row) {
    const int32_t first = row * width;
    uint8_t wrapped[2 * kWidest];
    const auto bytesFrom = [&](int32_t offset, int32_t count) -> const uint8_t* {
        const uint32_t start = (address + offset) & (kVdp1MemorySize - 1);
        if (start + count <= kVdp1MemorySize) return memory + start;
        const uint32_t straight = kVdp1MemorySize - start;
        std::memcpy(wrapped, memory + start, straight);
        std::memcpy(wrapped + straight, memory, count - straight);
        return wrapped;
    };
    Texel flags = 0;
    switch (colorMode) {
        case kBank16:
        case kTable16: {
            const int32_t count = (width + 1) / 2;
            const uint8_t* bytes = bytesFrom(first / 2, count);
            for (int32_t i = 0; i < count; ++i) {
                texels[2 * i] = palette[bytes[i] >> 4];
                texels[2 * i + 1] = palette[bytes[i] & 15];
                flags |= texels[2 * i] | texels[2 * i + 1];
            }
            break;
        }
        case kBank64:
        case kBank128:
        case kBank256: {
            const uint32_t dotMask = 0xFF >> (kBank256 - colorMode);
            const uint32_t bank = color & ~dotMask;
            const uint8_t* bytes = bytesFrom(first, width);
            for (int32_t i = 0; i < width; ++i) {
                const uint32_t dot = bytes[i];
                texels[i] = bank | (dot & dotMask) | (dot == 0 ? transparentFlag : 0) |
                            (dot == 255 ? endFlags : 0);
                flags |= texels[i];
            }
            break;
        }
        case kRgb: {
            const uint8_t* bytes = bytesFrom(2 * first, 2 * width);
            for (int32_t i = 0; i < width; ++i) {
                const uint32_t dot = Load16(bytes + 2 * i);
                texels[i] =
                    dot | (dot & 0x8000 ? 0 : transparentFlag) | (dot == 0x7FFF ? endFlags : 0);
                flags |= texels[i];
            }
            break;
        }
        default: std::fill_n(texels, width, transparentFlag);
    }
    return flags;
}

// For a row that has an end code.
void Texture::MarkEnd() {
    const auto mark = [](auto begin, auto end) {
        const auto isEndCode = [](Texel texel) { return (texel & kEndCode) != 0; };
        const auto first = std::find_if(begin, end, isEndCode);
        const auto second = std::find_if(first + 1, end, isEndCode);
        std::for_each(second, end, [](Texel& texel) { texel |= kHidden | kPastEnd; });
    };
    if (flipped) {
        mark(std::make_reverse_iterator(texels + width), std::make_reverse_iterator(texels));
    } else {
        mark(texels, texels + width);
    }
}

}  // namespace trevask::video
