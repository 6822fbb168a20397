// The turning layer: letters on a square that turns, and a picture around a pillar.
#include "scenes.h"
#include "sine.h"
#include "turning_layer.h"

enum {
    CELLS = BANK_A,
    NAMES = BANK_A1,
    PICTURE = BANK_A,
    BULGE = BANK_B,
    CHARACTER = 32,
};

static void Prepare(void) {
    static const struct Setting kSettings[] = {
        {RAMCTL, 0x130B}, {CHCTLB, 0x1100},  // 2 by 2 cells of 256 colours
        {PNCR, 0x8000},   {PLSZ, 0x0C00},    // nothing beyond the first 512 by 512 dots
        {MPABRA, 0x0000}, {MPOFR, 0x0001},  {PRIR, 0x0001}, {BGON, 0x0010}, SETTINGS_END,
    };
    MakeColors(0);
    MakeLetters(CELLS, DOTS_8, 2);
    for (u32 i = 0; i < 32 * 32; ++i) {
        LayerRam(NAMES)[i] = (u16)((i >> 6 & 3) << 10 | ((i + (i >> 5)) & 7) * 2);
    }
    Set(kSettings);
}

static void Draw(int time) {
    static struct View view = {
        .lineStep = {0, ONE},
        .dotStep = {ONE},
        .eye = {WIDTH / 2, HEIGHT / 2},
        .middle = {256, 256},
        .stretch = {ONE, ONE},
    };
    const int angle = 80 + time * 2, size = 6 + (Sine(time * 3) >> 13);
    view.matrix[0] = view.matrix[4] = Cosine(angle) * size;
    view.matrix[1] = Sine(angle) * -size;
    view.matrix[3] = Sine(angle) * size;
    // The middle is given before it is turned: it shall stay where it is.
    view.shift[0] = -(view.matrix[0] * (WIDTH / 2 - 256) + view.matrix[1] * (HEIGHT / 2 - 256));
    view.shift[1] = -(view.matrix[3] * (WIDTH / 2 - 256) + view.matrix[4] * (HEIGHT / 2 - 256));
    SetView(&view);
}

static u32 PictureDot(int x, int y) {
    const u32 brick = (u32)(y / 16);
    const int across = (x + (brick & 1) * 16) & 31;
    if ((y & 15) == 0 || across == 0) return 4;
    return (brick & 7) * 32 + 12 + across / 4 + (y & 15) / 2;
}

// How far each column of the screen is stretched down, in 1024ths: the pillar is round.
static void MakeBulge(void) {
    for (int x = 0; x < WIDTH; ++x) {
        const int from = x - WIDTH / 2;
        const int near = 16384 - from * from * 16384 / (170 * 170);
        LayerRam(BULGE)[x] = from < -140 || from > 140 ? 0x8000 : (u16)(1800 - near / 16);
    }
}

static void PreparePillar(void) {
    static const struct Setting kSettings[] = {
        {RAMCTL, 0x1313},                   // the picture, and the coefficients
        {CHCTLB, 0x1200}, {KTCTL, 0x000B},  // one word for each dot, for the way down
        {KTAOF, 0x0002},  {PRIR, 0x0001},  {BGON, 0x0010}, SETTINGS_END,
    };
    MakeColors(0);
    MakeBitmap(PICTURE, DOTS_8, 512, 256, PictureDot);
    MakeBulge();
    Set(kSettings);
}

static void DrawPillar(int time) {
    static struct View view = {
        .start = {0, -HEIGHT / 2 * ONE},
        .lineStep = {0, ONE},
        .dotStep = {ONE},
        .matrix = {ONE, 0, 0, 0, ONE},
        .stretch = {ONE, ONE},
        .nextDot = ONE,
    };
    view.shift[1] = (128 + time) * ONE;
    SetView(&view);
}

const struct Scene kTurning = {"THE TURNING LAYER", Prepare, Draw};
const struct Scene kPillar = {"A COEFFICIENT FOR EVERY DOT", PreparePillar, DrawPillar};
