// Who stands before whom: steps of four layers with sprites between them, a sprite's shadow,
// letters that rise above their layer, and colours made lighter and darker.
#include "layers.h"
#include "scenes.h"
#include "sprites.h"

enum {
    NAMES = BANK_A,
    NAMES_SIZE = 0x2000,
    CLEAR = BANK_B,
    LETTERS = BANK_B + 0x100,
    SHADOW_CODE = 0x07FE,
    SPRITE_PRIORITY = 0x2000,  // A sprite's colour also says which of the priorities it has.
};

// A layer's block of letters, a step further right and down than the one before.
static void PlaceBlock(int layer) {
    volatile u16* names = LayerRam(NAMES + layer * NAMES_SIZE);
    Fill(NAMES + layer * NAMES_SIZE, 0, NAMES_SIZE);
    for (int y = 0; y < 12; ++y) {
        for (int x = 0; x < 13; ++x) {
            names[(y + 2 + layer * 4) * 64 + x + 2 + layer * 7] =
                (u16)((3 + layer * 4) << 12 | (8 + ((x + y) & 7)));
        }
    }
}

static void Prepare(void) {
    static const struct Setting kSettings[] = {
        {CYCA0L, 0x0123}, {CYCB0L, 0x4567},
        {PNCN0, 0x8008},  {PNCN1, 0x8008},
        {PNCN2, 0x8208},  // its characters are special
        {PNCN3, 0x8008},  {MPABN1, 0x0101},
        {MPCDN1, 0x0101}, {MPABN2, 0x0202},
        {MPCDN2, 0x0202}, {MPABN3, 0x0303},
        {MPCDN3, 0x0303}, {SFCODE, 0x0080},  // dots 14 and 15: the letters
        {SFPRMD, 0x0020}, {SPCTL, 0x0021},
        {SDCTL, 0x0025},  // the sprites' shadow falls on NBG0, NBG2 and the sky
        {PRISA, 0x0307},  {PRISB, 0x0105},
        {PRINA, 0x0304},  {PRINB, 0x0102},  // NBG2's letters stand as high as NBG1
        {CLOFEN, 0x002A}, {CLOFSL, 0x0008},
        {COAR, 0x0030},   {COAR + 2, 0x0030},
        {COBR, 0x01A0},   {COBR + 4, 0x0040},
        {BGON, 0x000F},   SETTINGS_END,
    };
    static const u8 kTop[3] = {4, 8, 20}, kBottom[3] = {20, 24, 28};
    MakeColors(0);
    MakeSky(kTop, kBottom, 0, HEIGHT);
    Fill(CLEAR, 0, 0x100);
    MakeLetters(LETTERS, DOTS_4, 1);
    for (int layer = 0; layer < 4; ++layer) PlaceBlock(layer);
    Set(kSettings);
}

static void AddBar(int x, int y, int width, int height, int color) {
    const short left = (short)x, top = (short)y;
    const short right = (short)(x + width), bottom = (short)(y + height);
    const struct Shape bar = {
        .kind = POLYGON,
        .color = (u16)color,
        .corners = {{left, top}, {right, top}, {right, bottom}, {left, bottom}},
    };
    AddShape(&bar);
}

static void Draw(int time) {
    const int move = time & 63;
    AddBar(130 + move, 8, 40, 200, SHADOW_CODE);
    AddBar(8, 60 + move, 300, 10, SPRITE_PRIORITY | 60);
    AddBar(8, 90 + move, 300, 10, 2 * SPRITE_PRIORITY | 156);
    AddBar(8, 120 + move, 300, 10, 3 * SPRITE_PRIORITY | 220);
}

const struct Scene kPriorities = {"PRIORITIES, SHADOW AND LIGHT", Prepare, Draw};
