// The demo disc: a picture, a layer of cells over it, and a mark that moves with every frame.
#include "hardware.h"
#include "sound.h"

#define WIDTH 320
#define HEIGHT 224

enum {
    PICTURE_LINE = 512,        // bytes
    CELL_NAMES = 0x40000 / 2,  // in halfwords
    CELLS = 0x42000 / 2,
    BACK_COLOR = 0x7FFFE / 2,
    CELL_COLORS = 256,
    NAMES_A_LINE = 64,
};

static volatile u32 frames;

static void CountFrame(void) { ++frames; }

// Rings of colour around the middle, in the 224 colours after the first 32.
static void DrawPicture(void) {
    for (int i = 0; i < 256; ++i) {
        const int rise = i < 128 ? i >> 2 : (255 - i) >> 2;
        COLOR_RAM[i] = Rgb(rise, 31 - rise, 12);
    }
    for (int y = 0; y < HEIGHT; ++y) {
        for (int x = 0; x < WIDTH; x += 2) {
            const int dx = x - WIDTH / 2, dy = y - HEIGHT / 2;
            const int ring = (dx * dx + dy * dy) >> 7;
            const u32 dot = 32 + (ring & 0x7F);
            VDP2_RAM[(y * PICTURE_LINE + x) / 2] = (u16)(dot << 8 | dot);
        }
    }
}

// Cell 0 is empty, cell 1 a frame and cell 2 full. A name counts cells from the start of the bank.
enum { CELL_EMPTY = 0x100, CELL_FRAME, CELL_FULL };

static void DrawCells(void) {
    COLOR_RAM[CELL_COLORS + 1] = Rgb(31, 31, 31);
    COLOR_RAM[CELL_COLORS + 2] = Rgb(31, 4, 4);
    for (int row = 0; row < 8; ++row) {
        const int edge = row == 0 || row == 7;
        volatile u16* frame = &VDP2_RAM[CELLS + 16 + 2 * row];
        frame[0] = edge ? 0x1111 : 0x1000;
        frame[1] = edge ? 0x1111 : 0x0001;
        frame[16] = frame[17] = 0x2222;
    }
    for (int i = 0; i < NAMES_A_LINE * NAMES_A_LINE; ++i) VDP2_RAM[CELL_NAMES + i] = CELL_EMPTY;
}

// The way around the edge of the screen, one cell a step.
static volatile u16* NameOnTheWay(u32 step) {
    enum { ACROSS = WIDTH / 8 - 1, DOWN = HEIGHT / 8 - 1 };
    int x = 0, y = 0, left = step % (2 * (ACROSS + DOWN));
    if (left <= ACROSS) {
        x = left;
    } else if ((left -= ACROSS) <= DOWN) {
        x = ACROSS;
        y = left;
    } else if ((left -= DOWN) <= ACROSS) {
        x = ACROSS - left;
        y = DOWN;
    } else {
        y = DOWN - (left - ACROSS);
    }
    return &VDP2_RAM[CELL_NAMES + y * NAMES_A_LINE + x];
}

static void ShowLayers(void) {
    VDP2(RAMCTL) = 0x1000;  // 2,048 colours, undivided banks
    VDP2(CYCA0L) = 0x44FF;  // bank A: the picture's dots, twice
    VDP2(CYCA0L + 2) = 0xFFFF;
    VDP2(CYCB0L) = 0x15FF;  // bank B: the cells' names, then their dots
    VDP2(CYCB0L + 2) = 0xFFFF;
    VDP2(CHCTLA) = 0x0012;  // a picture of 256 colours; cells of 16
    VDP2(PNCN1) = 0x8008;   // names of one word, counted from bank B on
    VDP2(MPABN1) = VDP2(MPCDN1) = 0x2020;
    VDP2(ZMXIN0) = VDP2(ZMYIN0) = VDP2(ZMXIN1) = VDP2(ZMYIN1) = 1;
    VDP2(CRAOFA) = 0x0010;
    VDP2(PRINA) = 0x0301;
    VDP2_RAM[BACK_COLOR] = Rgb(2, 2, 10);
    VDP2(BKTAU) = 0x0003;
    VDP2(BKTAL) = 0xFFFF;
    VDP2(BGON) = 0x0003;
    VDP2(TVMD) = 0x8000;
}

void main(void) {
    DrawPicture();
    DrawCells();
    for (u32 step = 0; step < 2 * (WIDTH / 8 + HEIGHT / 8); ++step)
        *NameOnTheWay(step) = CELL_FRAME;
    ShowLayers();
    StartSound();
    SetInterruptHandler(VBLANK_IN, (u32)CountFrame);
    ChangeInterruptMask(~1u, 0);

    for (u32 seen = 0;;) {
        while (frames == seen) continue;
        *NameOnTheWay(seen) = CELL_FRAME;
        seen = frames;
        *NameOnTheWay(seen) = CELL_FULL;
    }
}
