// One picture in cells of every depth. Memory holds its upper left quarter; the others are that
// one turned over.
#include "picture.h"
#include "scenes.h"

enum { ACROSS = WIDTH / 2 / 8, DOWN = HEIGHT / 2 / 8, NAMES = 0x40000, PAGE_CELLS = 64 };

typedef struct {
    u8 depth;  // As the VDP2 counts it: 16, 256, 2,048, 32,768 or 16 million colours.
    u8 bits;   // Of a dot in memory.
    u8 large;  // Characters of 2 x 2 cells.
    u8 longNames;
} Layout;

static const Layout layouts[] = {
    {0, 4, 0, 0}, {1, 8, 0, 1}, {2, 16, 1, 0}, {3, 16, 1, 1}, {4, 32, 0, 1},
};

// Up and down between 0 and 255.
static u32 Wave(u32 value) { return value & 0x100 ? ~value & 0xFF : value & 0xFF; }

static u32 ColorAt(u32 x, u32 y) {
    const u32 fromCorner = (x * x + y * y) / 64, across = x * y / 32;
    return Wave(fromCorner + across) | Wave(2 * x + across) << 8 | Wave(fromCorner + 128) << 16;
}

// Colour codes take the highest bits of green, red and blue, as many as there are.
typedef struct {
    u8 red, green, blue;
} Bits;
static const Bits bitsOfColor[] = {{1, 2, 1}, {3, 3, 2}, {4, 4, 3}};

static u32 Take(u32 channel, u32 bits) { return (channel & 0xFF) >> (8 - bits); }

static u32 DotOf(u32 color, u32 depth) {
    if (depth == 4) return 0x80000000 | color;
    if (depth == 3) return Rgb(Take(color, 5), Take(color >> 8, 5), Take(color >> 16, 5));
    const Bits* bits = &bitsOfColor[depth];
    u32 code = Take(color, bits->red);
    code = code << bits->green | Take(color >> 8, bits->green);
    return code << bits->blue | Take(color >> 16, bits->blue);
}

static u32 Spread(u32 value, u32 bits) { return value * 31 / ((1u << bits) - 1); }

static void SetColors(u32 depth) {
    const Bits* bits = &bitsOfColor[depth];
    const u32 greens = 1u << bits->green, blues = 1u << bits->blue;
    u32 code = 0;
    for (u32 red = 0; red < 1u << bits->red; ++red) {
        for (u32 green = 0; green < greens; ++green) {
            for (u32 blue = 0; blue < blues; ++blue) {
                COLOR_RAM[code++] = Rgb(Spread(red, bits->red), Spread(green, bits->green),
                                        Spread(blue, bits->blue));
            }
        }
    }
}

static void DrawRow(volatile u16* out, u32 x, u32 y, const Layout* layout) {
    u32 word = 0;
    for (u32 i = 0, filled = 0; i < 8; ++i) {
        const u32 dot = DotOf(ColorAt(x + i, y), layout->depth);
        if (layout->bits == 32) {
            *out++ = (u16)(dot >> 16);
            *out++ = (u16)dot;
            continue;
        }
        word = word << layout->bits | dot;
        filled += layout->bits;
        if (filled < 16) continue;
        *out++ = (u16)word;
        filled = 0;
    }
}

// Cells stand one after the other, and the four of a large character together.
static u32 CellNumber(u32 column, u32 row, const Layout* layout) {
    if (!layout->large) return row * ACROSS + column;
    return (row / 2 * (ACROSS / 2) + column / 2) * 4 + row % 2 * 2 + column % 2;
}

static void DrawCells(const Layout* layout) {
    const u32 rowSize = layout->bits / 2;  // In halfwords.
    for (u32 y = 0; y < DOWN * 8; ++y) {
        for (u32 column = 0; column < ACROSS; ++column) {
            const u32 cell = CellNumber(column, y / 8, layout);
            DrawRow(&VDP2_RAM[(cell * 8 + y % 8) * rowSize], column * 8, y, layout);
        }
    }
}

static void PutName(u32 place, u32 character, u32 flips, const Layout* layout) {
    if (layout->longNames) {
        VDP2_RAM[NAMES / 2 + place * 2] = (u16)(flips << 14);
        VDP2_RAM[NAMES / 2 + place * 2 + 1] = (u16)character;
    } else {
        VDP2_RAM[NAMES / 2 + place] = (u16)(flips << 10 | character >> layout->large * 2);
    }
}

static void PutNames(const Layout* layout) {
    const u32 across = ACROSS >> layout->large, down = DOWN >> layout->large;
    const u32 units = layout->bits / 4 << layout->large * 2;  // Of 32 bytes, for a character.
    for (u32 row = 0; row < down * 2; ++row) {
        const u32 below = row >= down, y = below ? down * 2 - 1 - row : row;
        for (u32 column = 0; column < across * 2; ++column) {
            const u32 right = column >= across, x = right ? across * 2 - 1 - column : column;
            PutName(row * (PAGE_CELLS >> layout->large) + column, (y * across + x) * units,
                    below << 1 | right, layout);
        }
    }
}

void StartCells(u32 variant) {
    const Layout* layout = &layouts[variant];
    if (layout->depth < 3) SetColors(layout->depth);
    DrawCells(layout);
    PutNames(layout);
    VDP2(CYCA0) = VDP2(CYCA0 + 2) = 0x4444;  // Bank A: dots at all times.
    VDP2(CYCB0) = 0x0FFF;                    // Bank B: names.
    VDP2(CHCTLA) = (u16)(layout->depth << 4 | layout->large);
    VDP2(PNCN0) = layout->longNames ? 0 : 0x8000;
    const u32 pageSize = 0x2000 << layout->longNames >> layout->large * 2;
    SetPlanes(0, NAMES / pageSize % 64);
    VDP2(MPOFN) = (u16)(NAMES / pageSize / 64);
    VDP2(PRINA) = 1;
    VDP2(BGON) = 0x0101;  // Every dot shows, those of code 0 as well.
}
