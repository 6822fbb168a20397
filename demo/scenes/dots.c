// How shapes' dots are drawn: from each kind of colour, clipped, in a mesh, shaded, and mixed with
// what is already there.
#include "layers.h"
#include "letters.h"
#include "scenes.h"
#include "sprites.h"

// Draws one picture of 32 by 32 dots in six kinds of colour, then clipped, in a mesh, shaded and
// mixed. Prepare stores it at three depths and keeps the results in `pictures`, from which
// AddSprite takes the one that the mode's colour bits call for. The dot functions also read
// `secondEnd`, which holds a real column only while PrepareMixing runs. Clip boxes and backgrounds
// are added before the sprites that depend on them.
enum { SIZE = 32, STEP = 38, COLOR_TABLE = FREE_SPRITE_RAM, PICTURES = FREE_SPRITE_RAM + 0x100 };

static u16 pictures[3];  // In 4, 8 and 16 bits.
static int secondEnd = -1;

// The letter is clear. The lower lines have an end code; a second one closes them.
static int IsEnd(int x, int y) { return y >= 24 && (x == 20 || x == secondEnd); }

static u32 Dot4(int x, int y) {
    if (IsEnd(x, y)) return 15;
    // At most 1 + 62 / 5 = 13, so no colour is mistaken for clear, 0, or for the end code, 15.
    return LargeLetterHas('R', x, y) ? 0 : 1 + (x + y) / 5;
}

static u32 Dot8(int x, int y) {
    if (IsEnd(x, y)) return 255;
    // From 32 to 63, which also fits the kind that has only 64 colours.
    return LargeLetterHas('R', x, y) ? 0 : 32 + (x + y) / 2;
}

static u32 Dot16(int x, int y) {
    if (IsEnd(x, y)) return 0x7FFF;
    return LargeLetterHas('R', x, y) ? 0 : Rgb(31 - x / 2, 8 + y / 2, 8);
}

static void Prepare(void) {
    static const u8 kTop[3] = {3, 3, 10}, kBottom[3] = {10, 8, 20};
    MakeColors(0);
    MakeColors(0x100);
    COLOR_RAM[0x7FF] = Rgb(31, 31, 31);  // An RGB end code that is drawn.
    MakeSky(kTop, kBottom, 0, HEIGHT);
    // The pictures take 0x200 bytes at 4 bits and 0x400 at 8; the offsets of the next two follow
    // from that.
    pictures[0] = MakePicture(PICTURES, 4, SIZE, SIZE, Dot4);
    pictures[1] = MakePicture(PICTURES + 0x200, 8, SIZE, SIZE, Dot8);
    pictures[2] = MakePicture(PICTURES + 0x600, 16, SIZE, SIZE, Dot16);
    volatile u16* table = (volatile u16*)((u32)VDP1_RAM + COLOR_TABLE);
    for (u32 i = 0; i < 16; ++i) table[i] = Rgb(2 * i, 31 - 2 * i, 31);
}

static void PrepareMixing(void) {
    secondEnd = 26;
    Prepare();
    // Put back, so that the other scene has a single end code again when it is prepared after this
    // one.
    secondEnd = -1;
}

static void AddSprite(int x, int y, u32 mode) {
    static const u16 kColors[6] = {0x0090, COLOR_TABLE / 8, 0x00C0, 0x0080, 0x0100, 0};
    static const u8 kPictures[6] = {0, 0, 1, 1, 1, 2};
    // Bits 3 to 5 index both tables, so kinds 6 and 7 must not be passed. Mode 0x20 is kind 4:
    // colour 0x0100 and the 8-bit picture.
    const u32 colors = mode >> 3 & 7;
    const struct Shape sprite = {
        .kind = NORMAL_SPRITE,
        .mode = (u16)mode,
        .color = kColors[colors],
        .picture = pictures[kPictures[colors]],
        .width = SIZE,
        .height = SIZE,
        .corners = {{(short)x, (short)y}},
        .shades = {Rgb(31, 0, 0), Rgb(0, 31, 0), Rgb(0, 0, 31), Rgb(31, 31, 31)},
    };
    AddShape(&sprite);
}

static void DrawClipped(void) {
    // The box goes from the first corner to the third. The sprite at x = 84 loses its four left
    // columns, and its lines above 96 and below 112.
    const struct Shape clip = {.kind = USER_CLIP, .corners = {{88, 96}, {0, 0}, {180, 112}}};
    AddShape(&clip);
    AddSprite(8, 88, RGB_DOTS | MESH);
    AddSprite(8 + STEP, 88, BANK_OF_256 | MESH | ALL_DOTS);
    AddSprite(8 + 2 * STEP, 88, RGB_DOTS | CLIPPED);
    AddSprite(8 + 3 * STEP, 88, TABLE_OF_16 | CLIPPED);
    AddSprite(8 + 4 * STEP, 88, RGB_DOTS | CLIPPED_OUTSIDE);
}

// Over a band that is half RGB, which mixes, and half of palette colours, which don't.
static void DrawMixed(void) {
    struct Shape band = {
        .kind = POLYGON,
        .color = Rgb(28, 24, 8),
        .corners = {{8, 142}, {312, 142}, {312, 152}, {8, 152}},
    };
    AddShape(&band);
    band.color = 0x009C;
    for (int corner = 0; corner < 4; ++corner) band.corners[corner][1] += 12;
    AddShape(&band);
    AddSprite(16, 136, RGB_DOTS | SHADED);
    AddSprite(16 + STEP, 136, RGB_DOTS | SHADOW);
    AddSprite(16 + 2 * STEP, 136, RGB_DOTS | HALF_BRIGHT);
    AddSprite(16 + 3 * STEP, 136, RGB_DOTS | HALF_TRANSPARENT);
    AddSprite(16 + 4 * STEP, 136, RGB_DOTS | SHADED | HALF_TRANSPARENT);
    AddSprite(16 + 5 * STEP, 136, TABLE_OF_16 | SHADED | HALF_BRIGHT);
}

static void Draw(int time) {
    (void)time;
    for (int colors = 0; colors < 6; ++colors) {
        AddSprite(8 + colors * STEP, 8, colors << 3);
        AddSprite(8 + colors * STEP, 46, colors << 3 | ALL_DOTS | NO_END_CODES);
    }
    DrawClipped();
}

static void DrawMixing(int time) {
    Draw(time);
    DrawMixed();
}

const struct Scene kDots = {"COLOURS OF SPRITES", Prepare, Draw};
const struct Scene kMixedDots = {"SHADED AND MIXED SPRITES", PrepareMixing, DrawMixing};
