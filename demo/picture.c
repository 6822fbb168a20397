#include "picture.h"

enum { BACK_COLOR = 0x7FFFE };

static void Clear(volatile u16* memory, u32 size) {
    volatile u32* words = (volatile u32*)memory;
    for (u32 i = 0; i < size / 4; ++i) words[i] = 0;
}

static void ClearRegisters(void) {
    for (u32 offset = 0; offset < VDP2_REGISTERS; offset += 2) VDP2(offset) = 0;
    VDP2(RAMCTL) = 0x1000;  // 2,048 colours, undivided banks
    for (u32 offset = CYCA0; offset < BGON; offset += 2) VDP2(offset) = 0xFFFF;
    VDP2(ZMXIN0) = VDP2(ZMYIN0) = VDP2(ZMXIN1) = VDP2(ZMYIN1) = 1;
    VDP2(SPCTL) = 0x0020;  // Sprites may bring colours of their own.
    for (u32 offset = PRISA; offset < PRINA; offset += 2) VDP2(offset) = 0x0707;
    SetTable(BKTA, BACK_COLOR);
}

void ClearPicture(void) {
    ClearRegisters();
    Clear(VDP2_RAM, VDP2_RAM_SIZE);
    Clear(VDP1_RAM, VDP1_RAM_SIZE);
    Clear(COLOR_RAM, COLOR_RAM_SIZE);
}

void SetBackColor(u16 color) { VDP2_RAM[BACK_COLOR / 2] = color; }

void SetTable(u32 reg, u32 address) {
    VDP2(reg) = (u16)(address >> 17);
    VDP2(reg + 2) = (u16)(address >> 1);
}

void SetPlanes(u32 layer, u32 number) {
    const u32 first = layer == ROTATED ? MPABRA : MPABN0 + layer * 4;
    const u32 end = first + (layer == ROTATED ? 16 : 4);
    for (u32 offset = first; offset < end; offset += 2) VDP2(offset) = (u16)(number << 8 | number);
}

// The first quarter by a polynomial, right to a few thousandths.
s32 Sine(u32 angle) {
    const u32 quarter = angle / (TURN / 4) % 4;
    s32 part = angle % (TURN / 4);
    if (quarter % 2) part = TURN / 4 - part;
    const s32 square = part * part;  // ONE at the end of the quarter.
    const s32 bend = 21024 - (square >> 2) * 2320 / 0x4000;
    const s32 sine = part * (51472 - (square >> 2) * bend / 0x4000) / 128;
    return quarter / 2 ? -sine : sine;
}

u32 SquareRoot(u32 value) {
    u32 root = 0;
    for (u32 bit = 1u << 15; bit; bit >>= 1) {
        if ((root | bit) * (root | bit) <= value) root |= bit;
    }
    return root;
}
