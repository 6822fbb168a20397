// The sprite layer out of the frame buffer, and a line of the picture out of all layers.
#include <algorithm>
#include <cstring>

#include "runtime/bytes.h"
#include "runtime/video/renderer.h"
#include "runtime/video/sprite_format.h"

namespace trevask::video {
namespace {

constexpr uint32_t kFramebufferMask = 0x3FFFF;

struct SpriteDot {
    uint32_t pixel = 0;  // With its priority on top, 0 = nothing there.
    uint8_t shadow = 0;  // Darkens what is on top.
    uint8_t bit = 0;     // The shadow or window bit.
};

// Turns words of the frame buffer into dots. It keeps its settings by value, so that the stores of
// a line cannot be taken to change them.
class SpriteReader {
  public:
    SpriteReader(const Vdp2Regs& regs, const uint32_t* colorTable, const uint8_t* colorRamBytes)
        : type(regs.spriteType),
          format(kSpriteFormats[regs.spriteType]),
          mixed(regs.spriteMixed),
          windowOn(regs.spriteWindowOn),
          windowed(regs.spriteWindowOn && regs.spriteUsesSpriteWindow),
          windowArea(regs.spriteSpriteWindowArea),
          colorOffset(regs.spriteColorOffset),
          colors(colorTable),
          splitColors(regs.colorRamMode == 3 ? colorRamBytes : nullptr) {
        for (uint32_t n = 0; n < 8; ++n) priorities[n] = regs.spritePriorities[n] << 24;
    }

    SpriteDot Word(uint32_t word) const {
        return mixed && (word & 0x8000) ? Direct(word) : Palette(word);
    }
    // A dot of an 8-bit frame buffer.
    SpriteDot Byte(uint32_t byte) const { return Palette(type < 8 ? 0xFF00 | byte : byte); }

  private:
    SpriteDot Direct(uint32_t word) const {
        const bool windowDot = type >= 2 && windowOn && (word & 0x7FFF) == 0;
        const bool empty = type < 8 ? windowDot : (word & 0xFF) == 0;
        if (empty) return {};
        return {FromRgb555(word) | priorities[0], 0, 0};
    }

    SpriteDot Palette(uint32_t word) const {
        const uint8_t bit = format.topBit && (word & 0x8000);
        if (windowed && bit != windowArea) return {0, 0, 1};
        const uint8_t darkens = bit && !windowOn;
        if ((word & 0x7FFF) == 0) return {0, darkens, bit};
        const uint32_t codes = 1u << format.colorBits;
        const uint32_t code = word & (codes - 1);
        // The last colour but one is the shadow of a shape.
        if (code == codes - 2) return {0, 1, bit};
        const uint32_t group = word >> format.priorityShift & ((1u << format.priorityBits) - 1);
        return {Color(code + colorOffset) | priorities[group], darkens, bit};
    }

    uint32_t Color(uint32_t index) const {
        if (!splitColors) return colors[index % kColors];
        const uint32_t half = index % 2 * (kColorRamSize / 2);
        return FromRgb555(Load16(splitColors + half + (index % kColors & ~1u)));
    }

    const uint32_t type;
    const SpriteFormat format;
    const bool mixed, windowOn, windowed;
    const uint8_t windowArea;
    const uint32_t colorOffset;
    const uint32_t* colors;
    const uint8_t* splitColors;  // Colour RAM where neighbouring colours stand in its two halves.
    uint32_t priorities[8];
};

// While a line is composed, its pixels carry their screen in the top four bits.
constexpr uint32_t kScreenShift = 28;
constexpr uint32_t kPriority = 0x07000000;

// Of equal priorities the earlier screen stays on top, so the screens are put in their order.
void Put(const uint32_t* pixels, Screen screen, uint32_t* line, uint32_t width) {
    const uint32_t tag = screen << kScreenShift;
    for (uint32_t x = 0; x < width; ++x) {
        const bool above = (pixels[x] & kPriority) > (line[x] & kPriority);
        line[x] = above ? pixels[x] | tag : line[x];
    }
}

uint32_t Offset(uint32_t color, const int16_t* offsets) {
    uint32_t result = 0;
    for (uint32_t channel = 0; channel < 3; ++channel) {
        const int value = static_cast<int>(color >> channel * 8 & 0xFF) + offsets[channel];
        result |= std::clamp(value, 0, 255) << channel * 8;
    }
    return result;
}

}  // namespace

bool Renderer::SpriteDotsAreWide() const {
    const bool exclusiveMonitor = vdp2.horizontalMode >= 4;
    const bool lowResolution = vdp2.horizontalMode <= 1;
    return exclusiveMonitor || (!lowResolution && !vdp1.regs.eightBit && !vdp1.regs.hdtv);
}

void Renderer::SpriteLine(uint32_t line) {
    const Vdp1Regs& regs = vdp1.regs;
    if (regs.rotation) ++counters.linesWithout[kSprite];
    const bool lowResolution = vdp2.horizontalMode <= 1;
    const uint32_t across = SpriteDotsAreWide() ? 2 : 1;
    const uint32_t step = regs.hdtv && !regs.eightBit && lowResolution ? 2 : 1;

    const SpriteReader reader(vdp2, colors.Colors(), memory.colorRam);
    const uint8_t* shown = memory.frameBuffers[vdp1.shownFramebuffer];
    const bool bytes = regs.eightBit;
    const uint32_t count = width / across;
    uint32_t position = line * regs.fbWidth;
    for (uint32_t n = 0; n < count; ++n, position += step) {
        SpriteDot dot;
        if (!lines.spriteWindow[n * across]) {
            dot = bytes ? reader.Byte(shown[position & kFramebufferMask])
                        : reader.Word(Load16(shown + (position * 2 & kFramebufferMask)));
        }
        lines.sprites[n] = dot.pixel;
        lines.spriteShadows[n] = dot.shadow;
        lines.spriteBits[n] = dot.bit;
    }
    if (across == 1) return;
    for (uint32_t x = width; x-- > 0;) {
        lines.sprites[x] = lines.sprites[x / 2];
        lines.spriteShadows[x] = lines.spriteShadows[x / 2];
        lines.spriteBits[x] = lines.spriteBits[x / 2];
    }
}

void Renderer::ColorOffsets(int16_t (&offsets)[kScreens][3]) const {
    for (uint32_t screen = 0; screen < kScreens; ++screen) {
        const uint16_t* set = vdp2.colorOffsetSelect[screen] ? vdp2.offsetB : vdp2.offsetA;
        for (uint32_t channel = 0; channel < 3; ++channel) {
            const int16_t offset = static_cast<int16_t>(set[channel] << 7) >> 7;
            offsets[screen][channel] = vdp2.colorOffsetOn[screen] ? offset : 0;
        }
    }
}

void Renderer::ComposeLine(uint32_t line) {
    const uint32_t row = PictureRow(line);
    if (row >= height) return;
    uint32_t* out = picture.data() + row * width;
    bool blending = vdp2.spriteColorCalc != 0;
    for (const LayerRegs& layer : vdp2.layers) blending |= layer.colorCalc != 0;
    counters.linesUnblended += blending;
    if (!displayOn) {
        std::fill_n(out, width, kOpaque | (borderOn ? backColor & kColorMask : 0));
        return;
    }
    SpriteWindowLine(row);
    SpriteLine(line);
    WindowLines(row);

    std::fill_n(out, width, (backColor & kColorMask) | kBack << kScreenShift);
    Put(lines.sprites, kSprite, out, width);
    for (const Screen screen : {kRbg0, kNbg0, kNbg1, kNbg2, kNbg3}) {
        if (!LayerShown(screen)) continue;
        if (vdp2.rbg1On) ++counters.linesWithout[kRbg0];
        if (screen == kRbg0) {
            RotationLine();
        } else {
            NormalLine(screen - kNbg0, 0);
        }
        Put(lines.Layer(screen), screen, out, width);
    }
    ShadeLine(out);
}

// Shadows and colour offsets, by the screen that came out on top.
void Renderer::ShadeLine(uint32_t* line) const {
    int16_t offsets[kScreens][3];
    ColorOffsets(offsets);
    static constexpr int16_t kNone[kScreens][3] = {};
    const bool shifted = std::memcmp(offsets, kNone, sizeof offsets) != 0;
    const bool darkened = std::memchr(lines.spriteShadows, 1, width) != nullptr;
    if (!shifted && !darkened) {
        for (uint32_t x = 0; x < width; ++x) line[x] |= kOpaque;
        return;
    }
    bool shadows[kScreens] = {true};
    for (uint32_t n = 0; n < 5; ++n) shadows[kRbg0 + n] = vdp2.layers[n].shadow;
    shadows[kBack] = vdp2.backShadow;
    for (uint32_t x = 0; x < width; ++x) {
        const uint32_t screen = line[x] >> kScreenShift;
        uint32_t color = line[x] & kColorMask;
        if (lines.spriteShadows[x] && shadows[screen]) color = color >> 1 & 0x7F7F7F;
        if (shifted) color = Offset(color, offsets[screen]);
        line[x] = color | kOpaque;
    }
}

}  // namespace trevask::video
