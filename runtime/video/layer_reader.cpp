#include "runtime/video/layer_reader.h"

#include <cstring>

#include "runtime/bytes.h"
#include "runtime/video/colors.h"

namespace trevask::video {
namespace {

constexpr uint32_t kVramMask = 0x7FFFF;

// By colour count.
constexpr uint8_t kDotBits[5] = {4, 8, 16, 16, 32};

uint32_t BankOf(uint32_t address) { return address >> 17 & 3; }

}  // namespace

LayerReader::LayerReader(const uint8_t* vramBytes, const uint32_t* colorTable, const Vdp2Regs& regs,
                         Screen screen)
    : vram(vramBytes), colors(colorTable), layer(regs.Layer(screen)) {
    inTime = true;
    for (uint32_t bank = 0; bank < 4; ++bank) {
        if (layer.lateNames[bank] || layer.characterShift[bank]) inTime = false;
    }
    const uint8_t* codes = layer.specialCodeSelect ? regs.specialCodesB : regs.specialCodesA;
    for (uint32_t special = 0; special < 2; ++special) {
        for (uint32_t group = 0; group < 8; ++group) {
            uint32_t priority = layer.priority;
            const uint32_t byDot = special & codes[group];
            if (layer.specialPriorityMode == 1) priority = (priority & 6) | special;
            if (layer.specialPriorityMode == 2) priority = (priority & 6) | byDot;
            priorities[special][group] = priority << 24;
        }
    }
}

PatternName LayerReader::ExpandName(uint16_t word) const {
    const uint32_t big = layer.cell2x2;
    const uint32_t supplement = layer.supplementCharacter;
    const uint32_t shift = 2 * layer.supplementMode + 2 * big;
    const uint32_t number = (word & (layer.supplementMode ? 0xFFF : 0x3FF)) << 2 * big;

    PatternName name = {};
    name.character =
        ((big ? supplement & 3 : 0) | supplement >> shift << (shift + 10) | number) & 0x7FFF;
    name.palette =
        layer.colorCount >= k256Colors ? word >> 8 & 0x70 : layer.supplementPalette | word >> 12;
    name.special = layer.supplementSpecialPriority;
    name.flipX = !layer.supplementMode && (word >> 10 & 1);
    name.flipY = !layer.supplementMode && (word >> 11 & 1);
    return name;
}

PatternName LayerReader::ReadName(uint32_t address) const {
    const bool readable = layer.nameBanks[BankOf(address)] != 0;
    const uint8_t* bytes = vram + (address & kVramMask);
    if (!layer.twoWordNames) return ExpandName(readable ? Load16(bytes) : 0);
    if (!readable) return {};
    const uint32_t name = Load32(bytes);
    return {name & 0x7FFF, name >> 16 & 0x7F, name >> 29 & 1, name >> 30 & 1, name >> 31};
}

uint32_t LayerReader::NameAddress(const PlaneMap& map, uint32_t plane, uint32_t x,
                                  uint32_t y) const {
    const uint32_t page = (y >> 9 & map.tall) * 2 + (x >> 9 & map.wide);
    const uint32_t big = layer.cell2x2;
    const uint32_t cell = (x >> 3 & 63) >> big | (y >> 3 & 63) >> big << (6 - big);
    return plane + (page << kPageShift[big][layer.twoWordNames]) +
           (cell << (1 + layer.twoWordNames));
}

void LayerReader::Follow(NameCache& cache, uint32_t address, uint32_t x, bool late) const {
    if (address != cache.address) {
        const PatternName name = ReadName(address);
        cache.shown = late ? cache.fetched : name;
        cache.fetched = name;
        cache.address = address;
    }
    const uint8_t half = x >> 3 & 1;
    if (late && layer.cell2x2 && half != cache.half) {
        cache.half = half;
        // The late name has arrived in the middle of its character.
        if (half == 1) cache.shown = cache.fetched;
    }
}

uint32_t LayerReader::Dot(uint32_t address, uint32_t delay, bool odd) const {
    if (!layer.characterBanks[BankOf(address)]) return 0;
    const uint8_t* bytes = vram + ((address + delay) & kVramMask);
    switch (layer.colorCount) {
        case k16Colors: return odd ? *bytes & 15 : *bytes >> 4;
        case k256Colors: return *bytes;
        case k2048Colors: return Load16(bytes) & 0x7FF;
        case k32768Colors: return Load16(bytes);
        default: return Load32(bytes);
    }
}

uint32_t LayerReader::Pixel(uint32_t dot, uint32_t palette, uint32_t special) const {
    if (layer.colorCount <= k2048Colors) {
        if (dot == 0 && layer.transparent) return 0;
        return colors[(palette + dot) % kColors] | priorities[special][dot >> 1 & 7];
    }
    const uint32_t opaque = layer.colorCount == k32768Colors ? 1u << 15 : 1u << 31;
    if (!(dot & opaque) && layer.transparent) return 0;
    const uint32_t color = layer.colorCount == k32768Colors ? FromRgb555(dot) : dot & kColorMask;
    // Direct colours have no special codes.
    const uint32_t byCharacter = layer.specialPriorityMode == 1 ? special : 0;
    return color | priorities[byCharacter][0];
}

uint32_t LayerReader::Palette(const PatternName& name) const {
    const uint32_t offset = layer.colorRamOffset;
    if (layer.colorCount == k16Colors) return offset + name.palette * 16;
    return layer.colorCount == k256Colors ? offset + (name.palette & 0x70) * 16 : offset;
}

// The address of a cell's first dot; x and y are turned to where the dot stands in the character.
uint32_t LayerReader::CellAddress(const PatternName& name, uint32_t& x, uint32_t& y) const {
    const uint32_t big = layer.cell2x2;
    if (name.flipX) x ^= 7 | big << 3;
    if (name.flipY) y ^= 7 | big << 3;
    const uint32_t cell = (y >> 3 & big) * 2 + (x >> 3 & big);
    return name.character * 32 + cell * 8 * kDotBits[layer.colorCount];
}

uint32_t LayerReader::CharacterPixel(const PatternName& name, uint32_t x, uint32_t y) const {
    const uint32_t cell = CellAddress(name, x, y);
    const uint32_t dot = (y & 7) * 8 + (x & 7);
    const uint32_t address = cell + dot * kDotBits[layer.colorCount] / 8;
    return Pixel(Dot(address, 0, x & 1), Palette(name), name.special);
}

uint32_t LayerReader::CellPixel(const PlaneMap& map, uint32_t x, uint32_t y,
                                NameCache& cache) const {
    const uint32_t plane = map.PlaneAt(x, y);
    const uint32_t bank = BankOf(plane);
    const uint32_t shifted = x + layer.characterShift[bank];
    Follow(cache, NameAddress(map, plane, shifted, y), shifted, layer.lateNames[bank]);
    return CharacterPixel(cache.shown, shifted, y);
}

uint32_t LayerReader::BitmapPixel(uint32_t start, uint32_t x, uint32_t y) const {
    const uint32_t dot =
        (x & (layer.bitmapWidth - 1)) + (y & (layer.bitmapHeight - 1)) * layer.bitmapWidth;
    const uint32_t address = start + dot * kDotBits[layer.colorCount] / 8;
    const uint32_t delay = layer.characterShift[BankOf(address)];
    const uint32_t palette =
        layer.colorRamOffset + (layer.colorCount <= k256Colors ? layer.bitmapPalette : 0);
    return Pixel(Dot(address, delay, x & 1), palette, layer.bitmapSpecialPriority);
}

LayerReader::Cell LayerReader::CellAt(const PlaneMap& map, uint32_t x, uint32_t y) const {
    const PatternName name = ReadName(NameAddress(map, map.PlaneAt(x, y), x, y));
    const uint32_t address = CellAddress(name, x, y);
    return {address, name.flipX ? 7u : 0u, name.flipY ? 7u : 0u, colors + Palette(name) % kColors,
            priorities[name.special]};
}

void LayerReader::CellRow(const PlaneMap& map, uint32_t x, uint32_t y,
                          uint32_t* eightPixels) const {
    const Cell cell = CellAt(map, x, y);
    const uint32_t bits = kDotBits[layer.colorCount];
    const uint32_t address = cell.address + ((y ^ cell.flipY) & 7) * bits;
    uint64_t dots = 0;
    if (layer.characterBanks[BankOf(address)]) {
        const uint8_t* bytes = vram + (address & kVramMask);
        dots = layer.colorCount == k16Colors ? Load32(bytes)
                                             : uint64_t{Load32(bytes)} << 32 | Load32(bytes + 4);
    }
    if (dots == 0 && layer.transparent) {
        std::memset(eightPixels, 0, 8 * sizeof *eightPixels);
        return;
    }
    const uint32_t mask = (1u << bits) - 1;
    const bool opaque = !layer.transparent;
    for (uint32_t n = 8; n-- > 0; dots >>= bits) {
        const uint32_t dot = dots & mask;
        const uint32_t pixel = cell.palette[dot] | cell.priorities[dot >> 1 & 7];
        eightPixels[n ^ cell.flipX] = dot != 0 || opaque ? pixel : 0;
    }
}

template <uint32_t kBits>
void LayerReader::IndexedDots(const PlaneMap& map, const uint32_t* x, const uint32_t* y,
                              uint32_t* pixels, uint32_t count) const {
    const bool opaque = !layer.transparent;
    uint32_t readable = 0;
    for (uint32_t bank = 0; bank < 4; ++bank) readable |= layer.characterBanks[bank] << bank;
    for (uint32_t n = 0; n < count;) {
        const uint32_t column = x[n] >> 3, row = y[n] >> 3;
        const Cell cell = CellAt(map, x[n], y[n]);
        for (; n < count && x[n] >> 3 == column && y[n] >> 3 == row; ++n) {
            const uint32_t dotX = (x[n] ^ cell.flipX) & 7, dotY = (y[n] ^ cell.flipY) & 7;
            const uint32_t address = cell.address + (dotY * 8 + dotX) * kBits / 8;
            uint32_t dot = readable >> BankOf(address) & 1 ? vram[address & kVramMask] : 0;
            if (kBits == 4) dot = dotX % 2 ? dot & 15 : dot >> 4;
            const uint32_t pixel = cell.palette[dot] | cell.priorities[dot >> 1 & 7];
            pixels[n] = dot != 0 || opaque ? pixel : 0;
        }
    }
}

void LayerReader::CellDots(const PlaneMap& map, const uint32_t* x, const uint32_t* y,
                           uint32_t* pixels, uint32_t count) const {
    if (inTime && layer.colorCount == k16Colors) return IndexedDots<4>(map, x, y, pixels, count);
    if (inTime && layer.colorCount == k256Colors) return IndexedDots<8>(map, x, y, pixels, count);
    NameCache cache;
    for (uint32_t n = 0; n < count; ++n) pixels[n] = CellPixel(map, x[n], y[n], cache);
}

void LayerReader::CellRows(const PlaneMap& map, uint32_t x, uint32_t y, uint32_t step,
                           uint32_t* pixels, uint32_t count) const {
    if (step == 0x100) {
        const uint32_t first = x >> 8 & 7;
        for (uint32_t n = 0; n < count + first; n += 8) {
            CellRow(map, (x >> 8) - first + n, y, pixels + n - first);
        }
        return;
    }
    uint32_t row[8];
    uint32_t column = ~0u;
    for (uint32_t n = 0; n < count; ++n, x += step) {
        if (x >> 11 != column) {
            column = x >> 11;
            CellRow(map, x >> 8, y, row);
        }
        pixels[n] = row[x >> 8 & 7];
    }
}

void LayerReader::CellLine(const PlaneMap& map, uint32_t x, uint32_t y, uint32_t step,
                           const uint8_t* hidden, uint32_t* pixels, uint32_t count,
                           NameCache& cache) const {
    if (inTime && layer.colorCount <= k256Colors) {
        CellRows(map, x, y, step, pixels, count);
        for (uint32_t n = 0; n < count; ++n) pixels[n] = hidden[n] ? 0 : pixels[n];
    } else {
        for (uint32_t n = 0; n < count; ++n) {
            pixels[n] = hidden[n] ? 0 : CellPixel(map, (x + n * step) >> 8, y, cache);
        }
    }
    // A late name after the end of the line is the first that the next line shows.
    CellPixel(map, (x + count * step) >> 8, y, cache);
}

void LayerReader::BitmapLine(uint32_t start, uint32_t x, uint32_t y, uint32_t step,
                             const uint8_t* hidden, uint32_t* pixels, uint32_t count) const {
    for (uint32_t n = 0; n < count; ++n, x += step) {
        pixels[n] = hidden[n] ? 0 : BitmapPixel(start, x >> 8, y);
    }
}

}  // namespace trevask::video
