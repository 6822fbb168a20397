#include "pictures.h"

#include "calls.h"
#include "demo/sprites.h"
#include "people.h"
#include "ring.h"
#include "scenes.h"
#include "sound.h"
#include "view.h"
#include "writing.h"

// Of each there is room for five.
extern const char portraits[PEOPLE][5][20];
extern const u16 loaded_picture[SCREEN_HEIGHT][512];

enum { PICTURE = 0x40000 };

int LoadPicture(const char* name) {
    Registers r = {0};
    r[4] = AddressOf(name);
    r[5] = AddressOf(loaded_picture);
    CallLoadFile(r);
    if (r[0] != FILE_DONE) return 0;
    HideStage();  // A wide screen has room beside the picture.
    volatile u32* to = (volatile u32*)((u32)VDP1_RAM + PICTURE);
    for (int y = 0; y < SCREEN_HEIGHT; ++y) {
        const u32* from = (const u32*)loaded_picture[y];
        for (int left = SCREEN_WIDTH / 2; left; --left) *to++ = *from++;
    }
    return 1;
}

void DrawPicture(void) {
    static const struct Shape kPicture = {
        .kind = NORMAL_SPRITE,
        .mode = RGB_DOTS | ALL_DOTS | NO_END_CODES,
        .picture = PICTURE / 8,
        .width = SCREEN_WIDTH,
        .height = SCREEN_HEIGHT,
    };
    AddShape(&kPicture);
}

const char* PortraitOf(int character) {
    return portraits[character < PEOPLE ? character : LILUNE][0];
}

// Everybody's portrait, and behind them those that another disc adds.

enum { EXTRA_PICTURES = 22 };

static int shown;

static int Show(int number) {
    if (number < PEOPLE) return portraits[number][0][0] && LoadPicture(portraits[number][0]);
    char name[] = "ZEXTRA00.BIN";
    name[6] = (char)('0' + (number - PEOPLE) / 10);
    name[7] = (char)('0' + (number - PEOPLE) % 10);
    return LoadPicture(name);
}

static void ShowNext(int step) {
    const int all = PEOPLE + EXTRA_PICTURES;
    do {
        shown = (shown + step + all) % all;
    } while (!Show(shown));
}

static void StartPortraits(void) {
    ClearPage();
    shown = -1;
    ShowNext(1);
}

static void StepPortraits(void) {
    if (Pressed(LEFT_BUTTON | RIGHT_BUTTON)) {
        PlaySound(SWISH_SOUND);
        ShowNext(Pressed(RIGHT_BUTTON) ? 1 : -1);
    }
    DrawPicture();
    if (Pressed(START_BUTTON | ACCEPT)) GoTo(TITLE);
}

const struct Scene kPortraits = {StartPortraits, StepPortraits};
