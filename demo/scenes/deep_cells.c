// Cells of 2,048 and of 32,768 colours beside each other; and a scene of 16 million.
#include "layers.h"
#include "scenes.h"

// Builds pictures whose dots hold colour numbers of 11 bits, colours of 16 bits or colours of 32,
// and scrolls them. Each scene's preparation writes the dots and the names that point at them, and
// only then the settings that turn the layers on. A picture of 128-byte cells takes 0x8000 bytes,
// so CELLS_1 begins right where CELLS_0 ends.
enum {
    NAMES_0 = BANK_A,
    NAMES_1 = BANK_A + 0x4000,
    CLEAR = BANK_B,
    CELLS_0 = BANK_B + 0x1000,
    CELLS_1 = BANK_B + 0x9000,
    CHARACTER = 32,
    SIDE = 16,  // Cells of a picture's width and height.
};

// The colours go through hues across, and from dark to light downwards.
static u32 PaletteDot(int x, int y) { return (u32)((y / 4) * 64 + x / 2); }
static u32 RgbDot(int x, int y) { return Rgb(x / 4, y / 4, 31 - x / 4); }
// With 128 dots each way, x + y is at most 254, so blue stays at 1 or more and never goes
// negative.
static u32 TrueDot(int x, int y) { return 0x80000000 | (255 - x - y) << 16 | 2 * y << 8 | 2 * x; }

// PaletteDot counts on 64 hues for each light. Light 16, hue 40: part 8, up 4, down 12, so Rgb(4,
// 12, 16).
static void MakeAllColors(void) {
    for (u32 light = 0; light < 32; ++light) {
        for (u32 hue = 0; hue < 64; ++hue) {
            const u32 part = hue & 31, up = part * light / 32, down = light - up;
            COLOR_RAM[light * 64 + hue] =
                hue < 32 ? Rgb(down, up, light / 2) : Rgb(up, down, light);
        }
    }
}

// The names of a picture's cells, each of `size` bytes.
static void PlacePicture(u32 names, u32 cells, u32 size, int left, int top) {
    for (int y = 0; y < SIDE; ++y) {
        // A row has 64 names of two words each, hence the 2.
        volatile u16* name = LayerRam(names) + ((y + top) * 64 + left) * 2;
        for (int x = 0; x < SIDE; ++x, cells += size) {
            *name++ = 0;
            *name++ = (u16)(cells / CHARACTER);
        }
    }
}

static void Prepare(void) {
    static const struct Setting kSettings[] = {
        {CYCA0L, 0x01FF}, {CYCB0L, 0x4444}, {CYCB0U, 0x5555}, {CHCTLA, 0x3020}, {MPABN1, 0x0101},
        {MPCDN1, 0x0101}, {PRINA, 0x0101},  {BGON, 0x0003},   SETTINGS_END,
    };
    MakeAllColors();
    Fill(CLEAR, 0, 0x100);
    // Clears both maps, 0x4000 bytes each, so it must come before PlacePicture.
    Fill(NAMES_0, CLEAR / CHARACTER, 0x8000);
    MakeCells(CELLS_0, DOTS_16, SIDE, SIDE, PaletteDot);
    MakeCells(CELLS_1, DOTS_16, SIDE, SIDE, RgbDot);
    PlacePicture(NAMES_0, CELLS_0, 128, 3, 5);
    PlacePicture(NAMES_1, CELLS_1, 128, 21, 5);
    Set(kSettings);
}

static void PrepareTrueColors(void) {
    static const struct Setting kSettings[] = {
        {CYCA0L, 0x0FFF}, {CYCB0L, 0x4444}, {CYCB0U, 0x4444}, {CHCTLA, 0x0040},
        {PRINA, 0x0001},  {BGON, 0x0001},   SETTINGS_END,
    };
    Fill(CLEAR, 0, 0x100);
    Fill(NAMES_0, CLEAR / CHARACTER, 0x4000);
    MakeCells(CELLS_0, DOTS_32, SIDE, SIDE, TrueDot);
    PlacePicture(NAMES_0, CELLS_0, 256, 3, 5);
    // Names the same cells again, which costs no more room for dots.
    PlacePicture(NAMES_0, CELLS_0, 256, 21, 5);
    Set(kSettings);
}

static void Draw(int time) { VDP2(SCYIN0) = VDP2(SCYIN1) = (u16)(time / 2); }

const struct Scene kDeepCells = {"CELLS OF 2048 AND 32768 COLOURS", Prepare, Draw};
const struct Scene kTrueColors = {"CELLS OF 16 MILLION COLOURS", PrepareTrueColors, Draw};
