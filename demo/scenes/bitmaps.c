// Two layers without cells: rings of 256 colours over a picture of 32,768.
#include "layers.h"
#include "scenes.h"
#include "sine.h"

enum { RINGS = BANK_A, PICTURE = BANK_B };

static u32 RingDot(int x, int y) {
    const int dx = x - WIDTH / 2, dy = y - HEIGHT / 2;
    const u32 ring = (u32)(dx * dx + dy * dy) / 64;
    return ring > 128 || (ring & 16) ? 0 : 1 + ring;
}

static u32 PictureDot(int x, int y) { return Rgb(x & 31, y & 31, (x ^ y) / 8 & 31); }

static void Prepare(void) {
    static const struct Setting kSettings[] = {
        {CYCA0L, 0x44FF}, {CYCB0L, 0x5555}, {CHCTLA, 0x3212},
        {MPOFN, 0x0020},  {BMPNA, 0x0003},  // the rings' colours are the fourth 256
        {PRINA, 0x0102},  {BGON, 0x0003},   SETTINGS_END,
    };
    MakeColors(0x300);
    Fill(RINGS, 0, 0x20000);
    MakeBitmap(RINGS, DOTS_8, 512, HEIGHT, RingDot);
    MakeBitmap(PICTURE, DOTS_16, 1024, HEIGHT, PictureDot);
    Set(kSettings);
}

static void Draw(int time) {
    VDP2(SCXIN0) = (u16)(Sine(time * 5) / 256);
    VDP2(SCYIN0) = (u16)(Sine(time * 7) / 512);
}

const struct Scene kBitmaps = {"BITMAPS", Prepare, Draw};
