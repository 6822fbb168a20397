// The first thing to be seen: the name in the evening sun, over a floor that runs towards it.
#include "layers.h"
#include "scenes.h"
#include "sine.h"
#include "sprites.h"
#include "turning_layer.h"

// Puts together a sky, two bitmaps with the sun and the hills, a floor on the turning layer, and a
// name made of polygons. Prepare works out the still parts once; Draw then only moves the floor's
// view and adds the letters with their shadow. The floor gets its depth from a table with one
// value for each line, which the view points at. HORIZON joins the parts: the bitmaps end on that
// line and the floor begins on the next.
enum {
    FLOOR_CELLS = BANK_A,
    FLOOR_NAMES = BANK_A1,
    SUN = BANK_B,
    HILLS = BANK_B1,
    DISTANCES = 0x7F000,
    HORIZON = 132,
    SUN_COLORS = 0,
    HILL_COLORS = 0x100,
    FLOOR_COLORS = 0x200,
};

// Stars, and a sun that sinks into slits.
static u32 SunDot(int x, int y) {
    enum { RADIUS = 54, MIDDLE_Y = 96 };
    const int dx = x - WIDTH / 2, dy = y - MIDDLE_Y;
    if (dx * dx + dy * dy < RADIUS * RADIUS) {
        const int below = dy + 8;
        // A slit starts every 8 lines and each is one line thicker: two lines at `below` 8, three
        // at 16, four at 24.
        if (below > 0 && (below & 7) * 8 < below) return 0;
        // dy is between -53 and 53 here, which gives 2 to 15, the fourteen colours that
        // MakeTitleColors sets for the sun.
        return (u32)(2 + ((dy + RADIUS) >> 3));
    }
    // The product wraps at 32 bits, which scatters neighbouring dots. Its top 11 bits are zero for
    // about one dot in 2048, and the same dots are stars each time.
    const u32 scattered = (u32)(x * 7919 + y * 104729) * 2654435761u;
    return scattered >> 21 == 0 && y < 100 ? 1 : 0;
}

static u8 farHills[WIDTH], nearHills[WIDTH];  // Where each column of them begins.

static void RaiseHills(void) {
    for (int x = 0; x < WIDTH; ++x) {
        farHills[x] = (u8)(HORIZON - 14 - Sine(x * 5) / 2048 - Sine(x * 13 + 200) / 4096);
        nearHills[x] = (u8)(HORIZON - 5 - Sine(x * 7 + 500) / 4096 - Sine(x * 23) / 8192);
    }
}

// Needs RaiseHills to have run, and x below WIDTH.
static u32 HillsDot(int x, int y) {
    if (y < farHills[x]) return 0;
    return y == farHills[x] ? 3 : y < nearHills[x] ? 1 : 2;
}

// A tile of four cells by four, with a bright seam along its top and its left.
static u32 FloorDot(int x, int y) {
    const int seam = x < y ? x : y;
    return seam == 0 ? 3 : seam == 1 ? 2 : 1;
}

static void MakeFloor(void) {
    // Skips the first cell, 0x20 bytes at 4 bits a dot, so the tile's cells count from 1.
    MakeCells(FLOOR_CELLS + 0x20, DOTS_4, 4, 4, FloorDot);
    for (u32 i = 0; i < 64 * 64; ++i) {
        // Row 1, column 6 gets 1 + 4 + 2 = 7; the tile repeats every four cells both ways.
        LayerRam(FLOOR_NAMES)[i] = (u16)(1 + (i >> 6 & 3) * 4 + (i & 3));
    }
    // How far the floor is at each line; above the horizon there is none.
    volatile u32* distance = (volatile u32*)LayerRam(DISTANCES);
    for (int line = 0; line < HEIGHT; ++line) {
        const u32 value = line <= HORIZON ? 0x80000000 : 40u * ONE / (line - HORIZON);
        *distance++ = value;
    }
}

static void MakeTitleColors(void) {
    COLOR_RAM[SUN_COLORS + 1] = Rgb(26, 26, 31);
    for (int i = 0; i < 14; ++i) COLOR_RAM[SUN_COLORS + 2 + i] = Rgb(31, 28 - 2 * i, 8 + i);
    COLOR_RAM[HILL_COLORS + 1] = Rgb(9, 3, 14);
    COLOR_RAM[HILL_COLORS + 2] = Rgb(5, 1, 9);
    COLOR_RAM[HILL_COLORS + 3] = Rgb(22, 8, 24);
    COLOR_RAM[FLOOR_COLORS + 1] = Rgb(4, 1, 9);
    COLOR_RAM[FLOOR_COLORS + 2] = Rgb(14, 4, 20);
    COLOR_RAM[FLOOR_COLORS + 3] = Rgb(31, 12, 28);
}

static void Prepare(void) {
    static const struct Setting kSettings[] = {
        {RAMCTL, 0x130B},  // four banks: the floor's cells, its names, and two for the others
        {CHCTLA, 0x0202},  // two pictures of 16 colours
        {CYCB0L, 0x4FFF},     {CYCB1L, 0x5FFF},      {MPOFN, 0x0032},       {PNCR, 0x8000},
        {MPABRA, 0x1010},     {MPABRA + 2, 0x1010},  {MPABRA + 4, 0x1010},  {MPABRA + 6, 0x1010},
        {MPABRA + 8, 0x1010}, {MPABRA + 10, 0x1010}, {MPABRA + 12, 0x1010}, {MPABRA + 14, 0x1010},
        {KTCTL, 0x0001},      {KTAOF, 0x0001},       {CRAOFA, 0x0010},      {CRAOFB, 0x0002},
        {PRINA, 0x0201},      {PRIR, 0x0003},        {BGON, 0x0013},        SETTINGS_END,
    };
    static const u8 kNight[3] = {2, 1, 8}, kDusk[3] = {16, 3, 16}, kGlow[3] = {31, 15, 8};
    MakeTitleColors();
    MakeSky(kNight, kDusk, 0, 80);
    // Goes on from the line and the colour where the first part ends, so that no edge shows.
    MakeSky(kDusk, kGlow, 80, HEIGHT - 80);
    MakeFloor();
    MakeBitmap(SUN, DOTS_4, 256, HORIZON + 1, SunDot);
    // HillsDot reads these heights, so they come before its bitmap.
    RaiseHills();
    MakeBitmap(HILLS, DOTS_4, 256, HORIZON + 1, HillsDot);
    Set(kSettings);
}

// The letters' strokes, corner by corner, in a field of 10 by 14.
enum { STROKE_END = 0xFF };
static const u8 kStrokes[][8] = {
    {0, 0, 3, 0, 3, 14, 0, 14},
    {7, 0, 10, 0, 5, 8, 3, 6},
    {4, 7, 6, 6, 10, 14, 7, 14},
    {STROKE_END},
    {0, 0, 10, 0, 7, 3, 3, 3},
    {7, 3, 10, 0, 10, 14, 7, 11},
    {3, 11, 7, 11, 10, 14, 0, 14},
    {0, 0, 3, 3, 3, 11, 0, 14},
    {STROKE_END},
    {0, 0, 3, 0, 3, 14, 0, 14},
    {3, 0, 10, 0, 7, 3, 3, 3},
    {7, 3, 10, 0, 10, 9, 7, 6},
    {3, 6, 7, 6, 10, 9, 3, 9},
    {4, 9, 7, 9, 10, 14, 7, 14},
    {STROKE_END},
    {0, 0, 3, 0, 5, 8, 5, 14},
    {7, 0, 10, 0, 5, 14, 5, 8},
    {STROKE_END},
    {5, 0, 5, 6, 3, 14, 0, 14},
    {5, 0, 10, 14, 7, 14, 5, 6},
    {4, 9, 6, 9, 7, 12, 3, 12},
    {STROKE_END},
    {0, 0, 3, 0, 3, 14, 0, 14},
    {7, 0, 10, 0, 10, 14, 7, 14},
    {0, 0, 3, 0, 10, 14, 7, 14},
    {STROKE_END},
    {0, 0, 3, 0, 3, 14, 0, 14},
    {3, 0, 10, 0, 9, 3, 3, 3},
    {3, 6, 8, 6, 7, 8, 3, 8},
    {3, 11, 9, 11, 10, 14, 3, 14},
    {STROKE_END},
};

// Gold above, red below, and a gleam that runs over it now and then.
static u16 StrokeShade(int x, int y, int time) {
    // The gleam moves 4 dots with each step of time and returns after 256 steps. It whitens the 23
    // dots behind its front.
    const int gleam = (time * 4 & 1023) - x;
    const int white = gleam > 0 && gleam < 24 ? 12 : 0;
    // Green falls from 29 to 1 on the way down; blue falls from 14 to 0 at y = 7, then rises to 7.
    // With the gleam green can reach 41, hence the limit.
    const int green = 29 - 2 * y + white, blue = (y < 7 ? 14 - 2 * y : y - 7) + white;
    return Rgb(31, green > 31 ? 31 : green, blue > 31 ? 31 : blue);
}

// A negative time draws the shadow.
static void DrawStroke(const u8* stroke, int left, int top, int time) {
    struct Shape shape = {.kind = POLYGON, .color = Rgb(1, 0, 2)};
    // Without SHADED the shades filled in below have no effect, and the shadow keeps its flat dark
    // colour.
    if (time >= 0) {
        shape.mode = SHADED;
        shape.color = PLAIN_GRAY;
    }
    for (int corner = 0; corner < 4; ++corner) {
        const int x = stroke[corner * 2], y = stroke[corner * 2 + 1];
        // Leans the letter: its top is 7 dots further right than its foot.
        shape.corners[corner][0] = (short)(left + x * 3 + (14 - y) / 2);
        shape.corners[corner][1] = (short)(top + y * 3);
        shape.shades[corner] = StrokeShade(left + x * 3, y, time);
    }
    AddShape(&shape);
}

static void DrawName(int left, int top, int time) {
    for (u32 i = 0; i < sizeof kStrokes / sizeof kStrokes[0]; ++i) {
        if (kStrokes[i][0] == STROKE_END) {
            // A letter is 30 dots wide before it leans, which leaves 6 between two.
            left += 36;
        } else {
            DrawStroke(kStrokes[i], left, top, time);
        }
    }
}

static void Draw(int time) {
    // With no step from line to line, only the table changes the scale. Its address in units of
    // four is 0x1FC00: the low 16 bits go in here, and the 1 above them is in KTAOF.
    static struct View view = {
        .start = {-160 * ONE, 160 * ONE},
        .dotStep = {ONE},
        .matrix = {ONE, 0, 0, 0, ONE},
        .shift = {1040 * ONE},
        .stretch = {ONE, ONE},
        .coefficient = ((DISTANCES / 4) & 0xFFFF) << 16,
        .nextLine = ONE,
    };
    // 1024 dots are 32 whole tiles, so the jump back to 0 can't be seen.
    view.shift[1] = -(time & 1023) * ONE;
    SetView(&view);
    const int top = 30 + (Sine(time * 6) >> 12);
    // The shadow goes first, so that the letters cover it.
    DrawName(35, top + 3, -1);
    DrawName(32, top, time);
}

const struct Scene kTitle = {"LEFT AND RIGHT: WHAT THE BOARD CAN DO", Prepare, Draw};
