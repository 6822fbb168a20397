// The four scrolling layers beside each other: characters of 1 and of 2 by 2 cells, names of one
// and of two words, 16 and 256 colours, and every flip.
#include "layers.h"
#include "scenes.h"
#include "sine.h"

enum {
    NAMES_0 = BANK_A,
    NAMES_1 = BANK_A + 0x4000,
    NAMES_2 = BANK_A + 0x6000,
    NAMES_3 = BANK_A + 0x8000,
    CLEAR = BANK_B,  // As large as any character.
    CELLS_4 = BANK_B + 0x400,
    CELLS_8 = BANK_B + 0x800,
    BLOCKS_4 = BANK_B + 0x1000,
    BLOCKS_8 = BANK_B + 0x2000,
    CHARACTER = 32,  // Names count memory in these.
    ACROSS = 20,
    DOWN = 14,  // Cells of a quarter of the screen.
};

static void PlaceNames0(void) {
    for (int y = 0; y < DOWN; ++y) {
        for (int x = 0; x < ACROSS; ++x) {
            volatile u16* name = LayerRam(NAMES_0) + (y * 64 + x) * 2;
            name[0] = (u16)((y / 2 & 3) << 14 | (y & 1 ? 0x10 : 0));
            name[1] = (u16)(CELLS_8 / CHARACTER + (x & 7) * 2);
        }
    }
}

static void PlaceNames1(void) {
    for (int y = 0; y < DOWN / 2; ++y) {
        for (int x = 0; x < ACROSS / 2; ++x) {
            const u32 number = (BLOCKS_4 - BANK_B) / CHARACTER / 4 + (x & 7);
            LayerRam(NAMES_1)[y * 32 + x + ACROSS / 2] =
                (u16)((2 * y + 1) << 12 | (y & 3) << 10 | number);
        }
    }
}

static void PlaceNames2(void) {
    for (int y = 0; y < DOWN; ++y) {
        for (int x = 0; x < ACROSS; ++x) {
            const u32 number = (CELLS_4 - BANK_B) / CHARACTER + (x & 7);
            LayerRam(NAMES_2)[(y + DOWN) * 64 + x] = (u16)((y | 1) << 12 | number);
        }
    }
}

static void PlaceNames3(void) {
    for (int y = 0; y < DOWN / 2; ++y) {
        for (int x = 0; x < ACROSS / 2; ++x) {
            volatile u16* name = LayerRam(NAMES_3) + ((y + DOWN / 2) * 32 + x + ACROSS / 2) * 2;
            name[0] = (u16)((y & 3) << 14);
            name[1] = (u16)(BLOCKS_8 / CHARACTER + (x & 7) * 8);
        }
    }
}

static void ClearNames(void) {
    Fill(CLEAR, 0, 0x400);
    Fill(NAMES_0, CLEAR / CHARACTER, 0x4000);
    Fill(NAMES_1, 0, 0x4000);
    Fill(NAMES_3, CLEAR / CHARACTER, 0x1000);
}

static void Prepare(void) {
    static const struct Setting kSettings[] = {
        {CYCA0L, 0x0123},  // bank A: all names
        {CYCB0L, 0x7765},  // bank B: the dots, twice for 256 colours
        {CYCB0U, 0x44FF}, {CHCTLA, 0x0110}, {CHCTLB, 0x0030}, {PNCN0, 0x0000},
        {PNCN1, 0x8008},  {PNCN2, 0xC008},  // more characters, but no flips
        {PNCN3, 0x0000},  {MPABN1, 0x0808}, {MPCDN1, 0x0808}, {MPABN2, 0x0303},
        {MPCDN2, 0x0303}, {MPABN3, 0x0808}, {MPCDN3, 0x0808}, {PRINA, 0x0101},
        {PRINB, 0x0101},  {BGON, 0x000F},   SETTINGS_END,
    };
    MakeColors(0);
    for (u32 i = 0; i < 256; ++i) COLOR_RAM[256 + i] = (u16)(COLOR_RAM[i] ^ 0x7FFF);
    ClearNames();
    MakeLetters(CELLS_4, DOTS_4, 1);
    MakeLetters(CELLS_8, DOTS_8, 1);
    MakeLetters(BLOCKS_4, DOTS_4, 2);
    MakeLetters(BLOCKS_8, DOTS_8, 2);
    PlaceNames0();
    PlaceNames1();
    PlaceNames2();
    PlaceNames3();
    Set(kSettings);
}

static void Draw(int time) {
    const int sway = Sine(time * 4) / 2048;
    VDP2(SCXIN0) = VDP2(SCXIN1) = VDP2(SCXN2) = VDP2(SCXN3) = (u16)sway;
}

const struct Scene kCells = {"CELLS", Prepare, Draw};
