// What windows hide: the first shows a box of NBG0, the second a ball of NBG1 by its table of
// lines, and NBG2 is hidden where the two overlap. In the other scene shapes are the window.
#include "layers.h"
#include "scenes.h"
#include "sine.h"
#include "sprites.h"

enum {
    NAMES_0 = BANK_A,
    NAMES_1 = BANK_A + 0x2000,
    NAMES_2 = BANK_A + 0x4000,
    BALL = BANK_A + 0x8000,
    LETTERS = BANK_B,
    RADIUS = 72,
};

static void FillNames(u32 names, u32 palette) {
    for (u32 i = 0; i < 64 * 64; ++i) {
        LayerRam(names)[i] = (u16)(palette << 12 | ((i + (i >> 6)) & 7));
    }
}

// The dots that the ball is wide on each side of its middle.
static void MakeBall(void) {
    int half = 0;
    for (int line = 0; line < HEIGHT; ++line) {
        const int y = line - HEIGHT / 2, room = RADIUS * RADIUS - y * y;
        while (half * half < room) ++half;
        while (half > 0 && half * half > room) --half;
        // Two steps to the dot; a window that ends before the screen is empty.
        LayerRam(BALL)[line * 2] = (u16)(room < 0 ? 0 : (190 - half) * 2);
        LayerRam(BALL)[line * 2 + 1] = (u16)(room < 0 ? -1 : (190 + half) * 2);
    }
}

static void PrepareNames(void) {
    MakeColors(0);
    MakeLetters(LETTERS, DOTS_4, 1);
    FillNames(NAMES_0, 3);
    FillNames(NAMES_1, 9);
    FillNames(NAMES_2, 12);
}

static void Prepare(void) {
    static const struct Setting kSettings[] = {
        {CYCA0L, 0x012F},    {CYCB0L, 0x456F}, {PNCN0, 0x8008},
        {PNCN1, 0x8008},     {PNCN2, 0x8008},  {MPABN1, 0x0101},
        {MPCDN1, 0x0101},    {MPABN2, 0x0202}, {MPCDN2, 0x0202},
        {WPSY0, 40},         {WPEY0, 150},     {WPSY1, 0},
        {WPEY1, HEIGHT - 1}, {LWTA1U, 0x8000}, {LWTA1L, BALL / 2},
        {WCTLA, 0x0C03},  // NBG0 and NBG1 hidden outside of their windows
        {WCTLB, 0x008A},  // NBG2 inside of both
        {PRINA, 0x0203},     {PRINB, 0x0001},  {BGON, 0x0007},
        SETTINGS_END,
    };
    PrepareNames();
    MakeBall();
    Set(kSettings);
}

static void Draw(int time) {
    const int left = 40 + (Cosine(time * 4) >> 9);
    VDP2(WPSX0) = (u16)(left * 2);
    VDP2(WPEX0) = (u16)((left + 100) * 2);
}

static void PrepareShapes(void) {
    static const struct Setting kSettings[] = {
        {CYCA0L, 0x01FF}, {CYCB0L, 0x45FF}, {PNCN0, 0x8008}, {PNCN1, 0x8008}, {MPABN1, 0x0101},
        {MPCDN1, 0x0101}, {SPCTL, 0x0015},  // a palette dot's top bit makes the window
        {PRISD, 0x0700},  {WCTLA, 0x0030},  {PRINA, 0x0102}, {BGON, 0x0003},  SETTINGS_END,
    };
    PrepareNames();
    COLOR_RAM[0x7FF] = Rgb(31, 31, 31);  // What the text's white is here.
    Set(kSettings);
}

static void DrawShapes(int time) {
    struct Shape window = {.kind = POLYGON, .color = 0x8000};
    for (int points = 0; points < 3; ++points) {
        for (int corner = 0; corner < 4; ++corner) {
            const int angle = corner * 256 + time * 3 + points * 85;
            window.corners[corner][0] = (short)(WIDTH / 2 + Cosine(angle) / 170);
            window.corners[corner][1] = (short)(HEIGHT / 2 + Sine(angle) / 170);
        }
        AddShape(&window);
    }
}

const struct Scene kWindows = {"WINDOWS", Prepare, Draw};
const struct Scene kShapeWindow = {"SHAPES AS A WINDOW", PrepareShapes, DrawShapes};
