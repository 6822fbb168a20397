#include "runtime/video/vdp2_registers.h"

#include <algorithm>
#include <cstring>

namespace trevask::video {
namespace {

enum Register : uint32_t {
    TVMD = 0x00,
    RAMCTL = 0x0E,
    BGON = 0x20,
    MZCTL = 0x22,
    SFSEL = 0x24,
    SFCODE = 0x26,
    CHCTLA = 0x28,
    CHCTLB = 0x2A,
    BMPNA = 0x2C,
    BMPNB = 0x2E,
    PNCN0 = 0x30,
    PLSZ = 0x3A,
    MPOFN = 0x3C,
    MPOFR = 0x3E,
    MPABN0 = 0x40,
    MPABRA = 0x50,
    SCXIN0 = 0x70,
    SCXN2 = 0x90,
    SCRCTL = 0x9A,
    VCSTAU = 0x9C,
    LSTA0U = 0xA0,
    LCTAU = 0xA8,
    BKTAU = 0xAC,
    RPMD = 0xB0,
    KTCTL = 0xB4,
    KTAOF = 0xB6,
    OVPNRA = 0xB8,
    RPTAU = 0xBC,
    WPSX0 = 0xC0,
    WPSX1 = 0xC8,
    WCTLA = 0xD0,
    WCTLC = 0xD4,
    WCTLD = 0xD6,
    LWTA0U = 0xD8,
    LWTA1U = 0xDC,
    SPCTL = 0xE0,
    SDCTL = 0xE2,
    CRAOFA = 0xE4,
    CRAOFB = 0xE6,
    LNCLEN = 0xE8,
    SFPRMD = 0xEA,
    CCCTL = 0xEC,
    PRISA = 0xF0,
    PRINA = 0xF8,
    CLOFEN = 0x110,
    CLOFSL = 0x112,
    COAR = 0x114,
    COBR = 0x11A,
};

class Words {
  public:
    explicit Words(const uint16_t* registerWords) : words(registerWords) {}

    uint16_t operator[](uint32_t offset) const { return words[offset / 2]; }
    uint32_t Bits(uint32_t offset, uint32_t low, uint32_t count) const {
        return (words[offset / 2] >> low) & ((1u << count) - 1);
    }
    uint8_t Bit(uint32_t offset, uint32_t bit) const {
        return static_cast<uint8_t>(Bits(offset, bit, 1));
    }
    // The n-th byte from a register on, the low byte of each first.
    uint8_t Byte(uint32_t offset, uint32_t n) const {
        return static_cast<uint8_t>((*this)[offset + (n & ~1u)] >> (n % 2 * 8));
    }
    // A VRAM address from an upper register and the lower one after it.
    uint32_t Address(uint32_t upper, uint16_t lowerMask = 0xFFFE) const {
        return (Bits(upper, 0, 3) << 17) + ((*this)[upper + 2] & lowerMask) * 2u;
    }

  private:
    const uint16_t* words;
};

LayerWindow DecodeLayerWindow(uint8_t bits) {
    auto bit = [bits](int n) { return static_cast<uint8_t>(bits >> n & 1); };
    return {bit(1), bit(3), bit(5), bit(0), bit(2), bit(4), bit(7)};
}

PairWindow DecodePairWindow(uint8_t bits) {
    auto bit = [bits](int n) { return static_cast<uint8_t>(bits >> n & 1); };
    return {bit(1), bit(3), bit(0), bit(2), bit(7)};
}

uint32_t PlaneAddress(uint32_t number, uint32_t sizeCode, const LayerRegs& layer) {
    // A plane of several pages starts at a multiple of its size.
    static constexpr uint16_t kPages[4] = {0, 1, 1, 3};
    static constexpr uint16_t kNumbers[2][2] = {{0x7F, 0x3F}, {0x1FF, 0xFF}};
    const uint32_t mask = kNumbers[layer.cell2x2][layer.twoWordNames] & ~kPages[sizeCode];
    return (number & mask) << kPageShift[layer.cell2x2][layer.twoWordNames];
}

// What all five layers have at the same place of their registers: NBG0 to NBG3 are 0 to 3 and RBG0
// is 4.
void DecodeCommon(const Words& words, uint32_t place, LayerRegs& layer) {
    layer.transparent = !words.Bit(BGON, 8 + place);
    layer.lineColor = words.Bit(LNCLEN, place);
    layer.mosaic = words.Bit(MZCTL, place);
    layer.colorCalc = words.Bit(CCCTL, place);
    layer.shadow = words.Bit(SDCTL, place);
    layer.priority = words.Byte(PRINA, place) & 7;
    layer.specialPriorityMode = words.Bits(SFPRMD, place * 2, 2);
    layer.specialCodeSelect = words.Bit(SFSEL, place);
    layer.colorRamOffset = words.Bits(CRAOFA + place / 4 * 2, place % 4 * 4, 3) << 8;
    layer.window = DecodeLayerWindow(words.Byte(WCTLA, place));

    const uint32_t names = PNCN0 + place * 2;
    layer.supplementCharacter = words.Bits(names, 0, 5);
    layer.supplementPalette = (words[names] >> 1) & 0x70;
    layer.supplementSpecialPriority = words.Bit(names, 9);
    layer.supplementMode = words.Bit(names, 14);
    layer.twoWordNames = !words.Bit(names, 15);
}

// The character control byte of a layer that can be a bitmap.
void DecodeCharacters(uint8_t control, uint8_t sizeMask, uint8_t colorMask, LayerRegs& layer) {
    layer.cell2x2 = control & 1;
    layer.bitmap = control >> 1 & 1;
    layer.bitmapSizeCode = control >> 2 & sizeMask;
    layer.colorCount = std::min<uint8_t>(control >> 4 & colorMask, k16MColors);
}

void DecodeBitmapPalette(uint8_t control, LayerRegs& layer) {
    layer.bitmapPalette = (control & 7) << 8;
    layer.bitmapSpecialPriority = control >> 5 & 1;
}

void DecodeScroll(const Words& words, uint32_t n, LayerRegs& layer) {
    auto fixed = [&words](uint32_t offset, uint32_t mask) {
        return (words[offset] & mask) << 8 | words[offset + 2] >> 8;
    };
    if (n >= 2) {
        layer.scrollX = words.Bits(SCXN2 + (n - 2) * 4, 0, 11) << 8;
        layer.scrollY = words.Bits(SCXN2 + (n - 2) * 4 + 2, 0, 11) << 8;
        layer.zoomX = layer.zoomY = 0x100;
        return;
    }
    const uint32_t scroll = SCXIN0 + n * 0x10;
    layer.scrollX = fixed(scroll, 0x7FF);
    layer.scrollY = fixed(scroll + 4, 0x7FF);
    layer.zoomX = fixed(scroll + 8, 7);
    layer.zoomY = fixed(scroll + 12, 7);

    const uint8_t control = words.Byte(SCRCTL, n);
    layer.cellScroll = control & 1;
    layer.lineScrollX = control >> 1 & 1;
    layer.lineScrollY = control >> 2 & 1;
    layer.lineZoom = control >> 3 & 1;
    layer.lineScrollInterval = control >> 4 & 3;
    layer.lineScrollTable = words.Address(LSTA0U + n * 4);
}

void DecodeMap(const Words& words, uint32_t n, LayerRegs& layer) {
    const uint32_t offset = words.Bits(MPOFN, n * 4, 3);
    layer.bitmapAddress = offset << 17;
    layer.planeSizeCode = words.Bits(PLSZ, n * 2, 2);
    layer.planeWide = layer.planeSizeCode & 1;
    layer.planeTall = layer.planeSizeCode >> 1;
    for (uint32_t plane = 0; plane < 4; ++plane) {
        layer.planeNumbers[plane] = (words.Byte(MPABN0 + n * 4, plane) & 0x3F) | offset << 6;
        layer.planeAddresses[plane] =
            PlaneAddress(layer.planeNumbers[plane], layer.planeSizeCode, layer);
    }
}

void DecodeLayers(const Words& words, Vdp2Regs& regs) {
    LayerRegs& rbg0 = regs.Layer(kRbg0);
    DecodeCommon(words, 4, rbg0);
    DecodeCharacters(words.Byte(CHCTLB, 1), 1, 7, rbg0);
    DecodeBitmapPalette(words.Byte(BMPNB, 0), rbg0);

    for (uint32_t n = 0; n < 4; ++n) DecodeCommon(words, n, regs.layers[1 + n]);
    DecodeCharacters(words.Byte(CHCTLA, 0), 3, 7, regs.Layer(kNbg0));
    DecodeCharacters(words.Byte(CHCTLA, 1), 3, 3, regs.Layer(kNbg1));
    for (uint32_t n = 0; n < 2; ++n) {
        DecodeBitmapPalette(words.Byte(BMPNA, n), regs.layers[1 + n]);
        regs.layers[3 + n].cell2x2 = words.Bit(CHCTLB, n * 4);
        regs.layers[3 + n].colorCount = words.Bit(CHCTLB, n * 4 + 1);
    }
    for (LayerRegs& layer : regs.layers) {
        // Layers without bitmaps keep the code of a loaded state, whatever that is.
        layer.bitmapWidth = 512 << (layer.bitmapSizeCode >> 1 & 1);
        layer.bitmapHeight = 256 << (layer.bitmapSizeCode & 1);
    }
    for (uint32_t n = 0; n < 4; ++n) {
        DecodeScroll(words, n, regs.layers[1 + n]);
        DecodeMap(words, n, regs.layers[1 + n]);
    }
}

void DecodeRotation(const Words& words, uint32_t set, Vdp2Regs& regs) {
    RotationRegs& rotation = regs.rotation[set];
    const uint8_t control = words.Byte(KTCTL, set);
    rotation.coefficientOn = control & 1;
    rotation.coefficientOneWord = control >> 1 & 1;
    rotation.coefficientMode = control >> 2 & 3;
    rotation.coefficientLineColor = control >> 4 & 1;
    rotation.coefficientOffset = words.Bits(KTAOF, set * 8, 3) << 26;
    rotation.overMode = words.Bits(PLSZ, 10 + set * 4, 2);
    rotation.overPattern = words[OVPNRA + set * 2];
    rotation.planeSizeCode = words.Bits(PLSZ, 8 + set * 4, 2);
    rotation.planeWide = rotation.planeSizeCode & 1;
    rotation.planeTall = rotation.planeSizeCode >> 1;

    const uint32_t offset = words.Bits(MPOFR, set * 4, 3);
    rotation.mapOffset = offset << 17;
    for (uint32_t plane = 0; plane < 16; ++plane) {
        const uint32_t number = (words.Byte(MPABRA + set * 0x10, plane) & 0x3F) | offset << 6;
        rotation.planeNumbers[plane] = number;
        for (uint32_t layer = 0; layer < 2; ++layer) {
            regs.rotationPlanes[set][layer][plane] =
                PlaneAddress(number, rotation.planeSizeCode, regs.layers[layer]);
        }
    }
}

void DecodeWindows(const Words& words, Vdp2Regs& regs) {
    for (uint32_t n = 0; n < 4; ++n) {
        regs.window0[n] = static_cast<int16_t>(words[WPSX0 + n * 2]);
        regs.window1[n] = static_cast<int16_t>(words[WPSX1 + n * 2]);
    }
    regs.window0Lines = words.Bit(LWTA0U, 15);
    regs.window0Table = words.Address(LWTA0U);
    regs.window1Lines = words.Bit(LWTA1U, 15);
    regs.window1Table = words.Address(LWTA1U);
    regs.rotationWindow = DecodePairWindow(words.Byte(WCTLD, 0));
    regs.spriteWindow = DecodePairWindow(words.Byte(WCTLC, 1));
}

void DecodeSprites(const Words& words, Vdp2Regs& regs) {
    regs.spriteType = words.Bits(SPCTL, 0, 4);
    regs.spriteWindowOn = words.Bit(SPCTL, 4);
    regs.spriteMixed = words.Bit(SPCTL, 5);
    regs.spriteColorCalc = words.Bit(CCCTL, 6);
    regs.spriteColorOffset = words.Bits(CRAOFB, 4, 3) << 8;
    for (uint32_t n = 0; n < 8; ++n) regs.spritePriorities[n] = words.Byte(PRISA, n) & 7;
    regs.spriteUsesSpriteWindow = words.Bit(WCTLC, 13);
    regs.spriteSpriteWindowArea = words.Bit(WCTLC, 12);
}

void DecodeColorOffsets(const Words& words, Vdp2Regs& regs) {
    static constexpr uint8_t kBits[kScreens] = {6, 4, 0, 1, 2, 3, 5};
    for (uint32_t screen = 0; screen < kScreens; ++screen) {
        regs.colorOffsetOn[screen] = words.Bit(CLOFEN, kBits[screen]);
        regs.colorOffsetSelect[screen] = words.Bit(CLOFSL, kBits[screen]);
    }
    for (uint32_t channel = 0; channel < 3; ++channel) {
        regs.offsetA[channel] = words[COAR + channel * 2] & 0x1FF;
        regs.offsetB[channel] = words[COBR + channel * 2] & 0x1FF;
    }
    regs.offsetANonZero = (regs.offsetA[0] | regs.offsetA[1] | regs.offsetA[2]) != 0;
    regs.offsetBNonZero = (regs.offsetB[0] | regs.offsetB[1] | regs.offsetB[2]) != 0;
}

// Layers with many colours take the memory accesses of those after them.
void DecodeShown(Vdp2Regs& regs) {
    uint8_t* shown = regs.shown;
    std::memset(shown, 0, sizeof regs.shown);
    shown[kSprite] = 1;
    shown[kRbg0] = regs.rbg0On;
    shown[kNbg0] = regs.nbgOn[0] | regs.rbg1On;
    if (regs.rbg0On && regs.rbg1On) return;
    const uint8_t colors0 = regs.Layer(kNbg0).colorCount;
    const uint8_t colors1 = regs.Layer(kNbg1).colorCount;
    shown[kNbg1] = regs.nbgOn[1] && colors0 != k16MColors;
    shown[kNbg2] = regs.nbgOn[2] && colors0 <= k256Colors;
    shown[kNbg3] = regs.nbgOn[3] && colors0 != k16MColors && colors1 <= k256Colors;
}

}  // namespace

void Vdp2Regs::Decode(const uint16_t* registerWords) {
    const Words words(registerWords);
    display = words.Bit(TVMD, 15);
    borderColor = words.Bit(TVMD, 8);
    interlace = words.Bits(TVMD, 6, 2);
    verticalMode = words.Bits(TVMD, 4, 2);
    horizontalMode = words.Bits(TVMD, 0, 3);
    colorRamMode = words.Bits(RAMCTL, 12, 2);
    coefficientsInColorRam = words.Bit(RAMCTL, 15);
    splitA = words.Bit(RAMCTL, 8);
    splitB = words.Bit(RAMCTL, 9);
    for (uint32_t n = 0; n < 4; ++n) {
        bankUse[n] = words.Bits(RAMCTL, n * 2, 2);
        nbgOn[n] = words.Bit(BGON, n);
    }
    coefficientsUsed = coefficientsInColorRam || bankUse[0] == 1 || bankUse[2] == 1 ||
                       (splitA && bankUse[1] == 1) || (splitB && bankUse[3] == 1);
    rbg0On = words.Bit(BGON, 4);
    rbg1On = words.Bit(BGON, 5);
    DecodeLayers(words, *this);
    rotationTable = words.Address(RPTAU);
    rotationMode = words.Bits(RPMD, 0, 2);
    for (uint32_t set = 0; set < 2; ++set) DecodeRotation(words, set, *this);
    DecodeWindows(words, *this);
    DecodeSprites(words, *this);

    lineColorTable = words.Address(LCTAU, 0xFFFF);
    lineColorPerLine = words.Bit(LCTAU, 15);
    lineColorCalc = words.Bit(CCCTL, 5);
    backTable = words.Address(BKTAU, 0xFFFF);
    backPerLine = words.Bit(BKTAU, 15);
    backShadow = words.Bit(SDCTL, 5);
    DecodeColorOffsets(words, *this);
    for (uint32_t n = 0; n < 8; ++n) {
        specialCodesA[n] = words.Bit(SFCODE, n);
        specialCodesB[n] = words.Bit(SFCODE, 8 + n);
    }
    mosaicWidth = words.Bits(MZCTL, 8, 4) + 1;
    mosaicHeight = words.Bits(MZCTL, 12, 4) + 1;
    cellScrollTable = words.Address(VCSTAU);
    DecodeShown(*this);
    AccessCycle(registerWords);
}

}  // namespace trevask::video
