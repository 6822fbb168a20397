// Reads dots of one layer's maps and bitmaps out of VRAM.
#pragma once

#include <cstdint>

#include "runtime/video/vdp2_registers.h"

namespace trevask::video {

// Whole words, as a packed record of this size would be put together and taken apart for each cell.
struct PatternName {
    uint32_t character;  // In units of 32 bytes.
    uint32_t palette;
    uint32_t special;
    uint32_t flipX, flipY;
};

// The name that a layer is showing. Where names arrive late, a cell shows the one fetched before
// its own, so the cache outlives the line.
struct NameCache {
    static constexpr uint32_t kNoAddress = ~0u;
    static constexpr uint8_t kNoHalf = 255;

    PatternName shown = {};
    PatternName fetched = {};
    uint32_t address = kNoAddress;
    uint8_t half = kNoHalf;  // Of a 2 x 2 character.

    void Empty() {
        address = kNoAddress;
        half = kNoHalf;
    }
};

// Planes side by side, `side` in each direction, each one or two pages wide and tall.
struct PlaneMap {
    const uint32_t* planes;
    uint32_t side;
    uint32_t wide, tall;

    uint32_t PlaneAt(uint32_t x, uint32_t y) const {
        return planes[(y >> (9 + tall) & (side - 1)) * side + (x >> (9 + wide) & (side - 1))];
    }
};

// A pixel is a colour with its priority in the top byte, 0 = nothing there.
class LayerReader {
  public:
    LayerReader(const uint8_t* vramBytes, const uint32_t* colorTable, const Vdp2Regs& regs,
                Screen screen);

    // `count` pixels of a map line from x on, which has 8 fraction bits like its step.
    void CellLine(const PlaneMap& map, uint32_t x, uint32_t y, uint32_t step, const uint8_t* hidden,
                  uint32_t* pixels, uint32_t count, NameCache& cache) const;
    void BitmapLine(uint32_t start, uint32_t x, uint32_t y, uint32_t step, const uint8_t* hidden,
                    uint32_t* pixels, uint32_t count) const;

    // Dots at any places of a map.
    void CellDots(const PlaneMap& map, const uint32_t* x, const uint32_t* y, uint32_t* pixels,
                  uint32_t count) const;

    uint32_t CellPixel(const PlaneMap& map, uint32_t x, uint32_t y, NameCache& cache) const;
    uint32_t BitmapPixel(uint32_t start, uint32_t x, uint32_t y) const;
    uint32_t CharacterPixel(const PatternName& name, uint32_t x, uint32_t y) const;
    PatternName ExpandName(uint16_t word) const;

  private:
    // A cell of 16 or 256 colours, ready for its dots to be read.
    struct Cell {
        uint32_t address;
        uint32_t flipX, flipY;
        const uint32_t* palette;
        const uint32_t* priorities;
    };
    Cell CellAt(const PlaneMap& map, uint32_t x, uint32_t y) const;
    template <uint32_t kBits>
    void IndexedDots(const PlaneMap& map, const uint32_t* x, const uint32_t* y, uint32_t* pixels,
                     uint32_t count) const;
    void CellRow(const PlaneMap& map, uint32_t x, uint32_t y, uint32_t* eightPixels) const;
    void CellRows(const PlaneMap& map, uint32_t x, uint32_t y, uint32_t step, uint32_t* pixels,
                  uint32_t count) const;
    PatternName ReadName(uint32_t address) const;
    uint32_t NameAddress(const PlaneMap& map, uint32_t plane, uint32_t x, uint32_t y) const;
    void Follow(NameCache& cache, uint32_t address, uint32_t x, bool late) const;
    uint32_t CellAddress(const PatternName& name, uint32_t& x, uint32_t& y) const;
    uint32_t Dot(uint32_t address, uint32_t delay, bool odd) const;
    uint32_t Pixel(uint32_t dot, uint32_t palette, uint32_t special) const;
    uint32_t Palette(const PatternName& name) const;

    const uint8_t* vram;
    const uint32_t* colors;
    const LayerRegs& layer;
    bool inTime;  // No bank's names or characters reach the layer later than they should.
    uint32_t priorities[2][8];  // By the special bit and the dot's group of special codes.
};

}  // namespace trevask::video
