// Lines that go their own ways: a flag in the wind, and letters that every second line zooms anew.
#include "layers.h"
#include "scenes.h"
#include "sine.h"

enum {
    NAMES = BANK_A,
    SCROLLS = BANK_A + 0x4000,
    ZOOMS = BANK_A + 0x5000,
    FLAG = BANK_B,
    LETTERS = BANK_B1,
    CHARACTER = 32,
};

static u32 FlagDot(int x, int y) {
    if (x < 60 || x >= 260 || y < 40 || y >= 160) return 0;
    const u32 stripe = (u32)(y - 40) / 20;
    return stripe * 32 + ((x / 8 + y / 8) & 1 ? 28 : 20);
}

static void Prepare(void) {
    // NBG0's lines go across and down, and every second one of NBG1 has a zoom of its own.
    static const struct Setting kSettings[] = {
        {CYCA0L, 0x1FFF},      {CYCB0L, 0x445F},    {CHCTLA, 0x0012}, {MPOFN, 0x0002},
        {PNCN1, 0x800C},       {ZMYIN1, 0},         {ZMYDN1, 0x8000}, {SCRCTL, 0x1806},
        {LSTA0L, SCROLLS / 2}, {LSTA1L, ZOOMS / 2}, {PRINA, 0x0102},  {BGON, 0x0003},
        SETTINGS_END,
    };
    MakeColors(0);
    Fill(FLAG, 0, 0x20000);
    MakeBitmap(FLAG, DOTS_8, 512, HEIGHT, FlagDot);
    MakeLetters(LETTERS, DOTS_4, 1);
    for (u32 i = 0; i < 64 * 64; ++i) LayerRam(NAMES)[i] = (u16)((i >> 6 & 7) << 13 | (i & 7));
    Set(kSettings);
}

// Both tables hold 65536ths.
static void Draw(int time) {
    volatile u16* scroll = LayerRam(SCROLLS);
    for (int line = 0; line < HEIGHT; ++line, scroll += 4) {
        const int across = Sine(line * 8 + time * 12) * 32, down = Sine(line * 12 + time * 8) * 24;
        scroll[0] = (u16)(across >> 16);
        scroll[1] = (u16)across;
        scroll[2] = (u16)(line + (down >> 16));
        scroll[3] = (u16)down;
    }
    volatile u16* zoom = LayerRam(ZOOMS);
    for (int line = 0; line < HEIGHT; line += 2, zoom += 2) {
        const int step = 0x3000 + line * 0xC0;
        zoom[0] = (u16)(step >> 16);
        zoom[1] = (u16)step;
    }
}

const struct Scene kLines = {"LINE SCROLL AND ZOOM", Prepare, Draw};
