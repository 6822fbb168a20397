// The VDP1's registers, its clipping and its command tables, decoded.
#pragma once

#include <cstdint>

namespace trevask::video {

struct EraseRegs {
    uint16_t color;
    uint16_t x1, y1;
    uint16_t x3, y3;
};

struct Vdp1Regs {
    uint8_t vbe = 0;
    uint8_t hdtv = 0;
    uint8_t rotation = 0;
    uint8_t eightBit = 0;
    uint8_t fct = 0;
    uint8_t fcm = 0;
    uint8_t dil = 0;
    uint8_t die = 0;
    uint8_t eos = 0;
    uint8_t pad[3] = {};
    uint32_t fbWidth = 512;
    uint32_t fbHeight = 256;
    uint32_t fbShift = 9;
    EraseRegs erase = {};
    EraseRegs latchedErase = {};  // Taken at the last change of frame buffers.
};

struct Vdp1Clip {
    uint16_t sysClipX = 512, sysClipY = 256;
    uint16_t userX0 = 0, userY0 = 0, userX1 = 512, userY1 = 256;
    int32_t localX = 0, localY = 0;
};

struct Vdp1State {
    Vdp1Regs regs;
    Vdp1Clip clip;
    uint32_t shownFramebuffer = 1;
};

}  // namespace trevask::video
