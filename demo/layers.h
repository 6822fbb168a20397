// What the scenes' layers are made of.
#pragma once

#include "hardware.h"

// How many bits a dot of a layer has.
enum Depth { DOTS_4, DOTS_8, DOTS_16, DOTS_32 };

enum {
    BANK_A = 0x00000,
    BANK_A1 = 0x20000,
    BANK_B = 0x40000,
    BANK_B1 = 0x60000,
    SKY = 0x7FC00,  // The colours behind all layers, one a line.
};

static inline volatile u16* LayerRam(u32 address) {
    return (volatile u16*)((u32)VDP2_RAM + address);
}

struct Setting {
    u16 offset, value;
};

// Settings end with an offset of VDP2_END.
#define SETTINGS_END \
    { VDP2_END, 0 }
void Set(const struct Setting* settings);

// No layer, no scrolling, no zoom, the sprites above all, and a dark sky.
void ClearLayers(void);
void Fill(u32 address, u16 value, u32 bytes);

// The colours from red, green and blue at the top to those at the bottom.
void MakeSky(const u8 top[3], const u8 bottom[3], int firstLine, int lines);
// 256 colours from `first` on: eight rows of hues, each from dark to light.
void MakeColors(u32 first);

// Writes cells beside each other, `across` a row, as one picture.
void MakeCells(u32 address, enum Depth depth, int across, int down, u32 (*dot)(int x, int y));
void MakeBitmap(u32 address, enum Depth depth, int line, int height, u32 (*dot)(int x, int y));

// Eight characters of a letter each, of one cell or of 2 by 2, in 4 or 8 bits a dot. No dot is
// clear.
void MakeLetters(u32 address, enum Depth depth, int cells);
