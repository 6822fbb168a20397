#include "sprites.h"

#include "letters.h"

// The head of the memory jumps to one of two lists, so that none is drawn half written.
enum {
    COMMAND = 32,
    LISTS = 0x1000,
    LIST_SIZE = 0x8000,
    SHADES = 0x6000,  // In a list, behind 768 commands.
    LETTERS = 0x11000,
    LETTER_COLORS = 0x12000,
    JUMP_ONLY = 0x5000,
    END = 0x8000,
};

static u32 list = LISTS, count;
static short lastColumn, lastLine;

static volatile u16* At(u32 address) { return (volatile u16*)((u32)VDP1_RAM + address); }

static void MakeDots(volatile u16* to, u32 bits, int y, int width, u32 (*dot)(int x, int y)) {
    u32 word = 0, filled = 0;
    for (int x = 0; x < width; ++x) {
        const u32 value = dot(x, y);
        word = bits == 4 ? word << 4 | value : bits == 8 ? word << 8 | value : value;
        filled += bits;
        if (filled == 16) {
            *to++ = (u16)word;
            word = filled = 0;
        }
    }
}

u16 MakePicture(u32 address, u32 bits, int width, int height, u32 (*dot)(int x, int y)) {
    const u32 line = (u32)width * bits / 8;
    for (int y = 0; y < height; ++y) MakeDots(At(address + y * line), bits, y, width, dot);
    return (u16)(address / 8);
}

static u32 LetterDot(int x, int y) {
    const char letter = (char)(' ' + y / 8);
    if (LetterHas(letter, x, y & 7)) return 1;
    return x > 0 && (y & 7) > 0 && LetterHas(letter, x - 1, (y & 7) - 1) ? 2 : 0;
}

void StartSprites(int width, int height) {
    lastColumn = (short)(width - 1);
    lastLine = (short)(height - 1);
    MakePicture(LETTERS, 4, 8, 64 * 8, LetterDot);
    At(LETTER_COLORS)[1] = Rgb(31, 31, 31);
    At(LETTER_COLORS)[2] = Rgb(0, 0, 0);
    VDP1_RAM[0] = END;
    VDP1(TVMR) = 0;
    VDP1(FBCR) = 0;  // A new picture with every frame.
    VDP1(EWDR) = 0;
    VDP1(EWLR) = 0;
    VDP1(EWRR) = (u16)(width / 8 << 9 | lastLine);
    VDP1(PTMR) = 2;
}

void BeginShapes(void) {
    const struct Shape screen = {
        .kind = SYSTEM_CLIP,
        .corners = {{0, 0}, {0, 0}, {lastColumn, lastLine}, {0, 0}},
    };
    list ^= LISTS ^ (LISTS + LIST_SIZE);
    count = 0;
    AddShape(&screen);
}

void AddShape(const struct Shape* shape) {
    const u32 shades = list + SHADES + count * 8;
    volatile u16* word = At(list + count * COMMAND);
    ++count;
    word[0] = shape->kind;
    word[2] = shape->mode;
    word[3] = shape->color;
    word[4] = shape->picture;
    word[5] = (u16)(shape->width / 8 << 8 | shape->height);
    for (int corner = 0; corner < 4; ++corner) {
        word[6 + corner * 2] = (u16)shape->corners[corner][0];
        word[7 + corner * 2] = (u16)shape->corners[corner][1];
    }
    if (!(shape->mode & SHADED)) return;
    word[14] = (u16)(shades / 8);
    for (int corner = 0; corner < 4; ++corner) At(shades)[corner] = shape->shades[corner];
}

void AddText(int x, int y, const char* text) {
    struct Shape letter = {
        .kind = NORMAL_SPRITE,
        .mode = TABLE_OF_16 | NO_END_CODES,
        .color = LETTER_COLORS / 8,
        .width = 8,
        .height = 8,
    };
    for (; *text; ++text, x += 6) {
        letter.corners[0][0] = (short)x;
        letter.corners[0][1] = (short)y;
        letter.picture = (u16)(LETTERS / 8 + (*text - ' ') * 4);
        AddShape(&letter);
    }
}

void ShowShapes(void) {
    *At(list + count * COMMAND) = END;
    VDP1_RAM[1] = (u16)(list / 8);
    VDP1_RAM[0] = JUMP_ONLY;
}
