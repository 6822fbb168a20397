#include "layers.h"

#include "letters.h"

void Set(const struct Setting* settings) {
    for (; settings->offset != VDP2_END; ++settings) VDP2(settings->offset) = settings->value;
}

void Fill(u32 address, u16 value, u32 bytes) {
    volatile u16* word = LayerRam(address);
    for (u32 left = bytes / 2; left != 0; --left) *word++ = value;
}

void ClearLayers(void) {
    static const struct Setting kSettings[] = {
        {RAMCTL, 0x1000},  // 2,048 colours, undivided banks
        {ZMXIN0, 1},
        {ZMYIN0, 1},
        {ZMXIN1, 1},
        {ZMYIN1, 1},
        {SPCTL, 0x20},  // sprites of palette and RGB dots
        {PRISA, 0x0707},
        {BKTAU, 0x8000 | SKY >> 17},
        {BKTAL, (SKY & 0x1FFFF) / 2},
        SETTINGS_END,
    };
    for (u32 offset = RAMCTL; offset < VDP2_END; offset += 2) VDP2(offset) = 0;
    for (u32 offset = CYCA0L; offset < BGON; offset += 2) VDP2(offset) = 0xFFFF;
    Set(kSettings);
    Fill(SKY, Rgb(2, 2, 6), HEIGHT * 2);
}

void MakeSky(const u8 top[3], const u8 bottom[3], int firstLine, int lines) {
    int channel[3], step[3];
    for (int i = 0; i < 3; ++i) {
        channel[i] = top[i] << 16;
        step[i] = ((bottom[i] - top[i]) << 16) / lines;
    }
    for (int line = firstLine; line < firstLine + lines; ++line) {
        LayerRam(SKY)[line] = Rgb(channel[0] >> 16, channel[1] >> 16, channel[2] >> 16);
        for (int i = 0; i < 3; ++i) channel[i] += step[i];
    }
}

void MakeColors(u32 first) {
    static const u8 kHues[8][3] = {{4, 4, 4}, {4, 1, 1}, {4, 2, 0}, {4, 4, 0},
                                   {1, 4, 1}, {0, 4, 4}, {1, 2, 4}, {4, 1, 4}};
    for (int hue = 0; hue < 8; ++hue) {
        for (int light = 0; light < 32; ++light) {
            const u8* part = kHues[hue];
            COLOR_RAM[first + hue * 32 + light] =
                Rgb(part[0] * light >> 2, part[1] * light >> 2, part[2] * light >> 2);
        }
    }
}

static volatile u16* WriteDots(volatile u16* to, enum Depth depth, int x, int y, int width,
                               u32 (*dot)(int x, int y)) {
    for (const int end = x + width; x < end;) {
        const u32 value = dot(x++, y);
        if (depth == DOTS_32) {
            *to++ = (u16)(value >> 16);
            *to++ = (u16)value;
        } else if (depth == DOTS_16) {
            *to++ = (u16)value;
        } else if (depth == DOTS_8) {
            *to++ = (u16)(value << 8 | dot(x++, y));
        } else {
            const u32 first = value << 12 | dot(x, y) << 8;
            *to++ = (u16)(first | dot(x + 1, y) << 4 | dot(x + 2, y));
            x += 3;
        }
    }
    return to;
}

void MakeCells(u32 address, enum Depth depth, int across, int down, u32 (*dot)(int x, int y)) {
    volatile u16* to = LayerRam(address);
    for (int row = 0; row < down; ++row) {
        for (int column = 0; column < across; ++column) {
            for (int y = 0; y < 8; ++y) {
                to = WriteDots(to, depth, column * 8, row * 8 + y, 8, dot);
            }
        }
    }
}

void MakeBitmap(u32 address, enum Depth depth, int line, int height, u32 (*dot)(int x, int y)) {
    for (int y = 0; y < height; ++y) {
        WriteDots(LayerRam(address + y * line), depth, 0, y, WIDTH, dot);
    }
}

static char letter;
static int letterCells;

static u32 LetterDot(int x, int y) {
    const int set = letterCells == 2 ? LetterHas(letter, x / 2, y / 2) : LetterHas(letter, x, y);
    return set ? 15 : 2 + (letter & 7);
}

static u32 DeepLetterDot(int x, int y) {
    const u32 hue = (letter & 7) * 32;
    return LetterDot(x, y) == 15 ? hue + 31 : hue + 6 + x / letterCells + y / letterCells;
}

void MakeLetters(u32 address, enum Depth depth, int cells) {
    const u32 size = (depth == DOTS_4 ? 32 : 64) * cells * cells;
    letterCells = cells;
    for (const char* next = "KORVANE*"; *next; ++next, address += size) {
        letter = *next;
        MakeCells(address, depth, cells, cells, depth == DOTS_4 ? LetterDot : DeepLetterDot);
    }
}
