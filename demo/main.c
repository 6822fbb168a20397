// The demo disc shows one scene after the other: left and right on the pad change it.
#include "picture.h"
#include "scenes.h"
#include "sound.h"
#include "sprites.h"
#include "text.h"

// Whoever runs the demo without a pad may write here which scene is wanted, and the frame at which
// it is to stand still. Both are told back once that frame has been made.
static volatile struct {
    u32 scene;
    u32 stopAt;  // 0 = never.
    u32 shown;   // The scene in the upper half, the frame in the lower one.
}* const remote = (void*)0x060FFF00;

enum { PAD_RIGHT = 0x8000, PAD_LEFT = 0x4000 };

static volatile u32 blankings;

static void CountBlanking(void) { ++blankings; }

static void WaitForFrame(void) {
    static u32 seen;
    while (blankings == seen) continue;
    seen = blankings;
}

// The buttons that have gone down since the last call.
static u32 ReadPad(void) {
    enum { REQUEST = 0x01, COMMAND = 0x1F, DATA = 0x21, BUSY = 0x63, REPORT = 0x10 };
    static u32 before;
    SYSTEM_MANAGER(BUSY) = 1;
    SYSTEM_MANAGER(REQUEST) = 0;
    SYSTEM_MANAGER(REQUEST + 2) = 0x0A;  // The pads alone, at once.
    SYSTEM_MANAGER(REQUEST + 4) = 0xF0;
    SYSTEM_MANAGER(COMMAND) = REPORT;
    while (SYSTEM_MANAGER(BUSY) & 1) continue;
    const u32 released = (u32)SYSTEM_MANAGER(DATA + 4) << 8 | SYSTEM_MANAGER(DATA + 6);
    const u32 buttons = ~released & 0xFFFF;
    const u32 pressed = buttons & ~before;
    before = buttons;
    return pressed;
}

static void ChooseScene(void) {
    const u32 pressed = ReadPad();
    u32 scene = remote->scene;
    if (pressed & PAD_RIGHT) ++scene;
    if (pressed & PAD_LEFT) scene += sceneCount - 1;
    remote->scene = scene % sceneCount;
}

static void DrawName(const Scene* scene) {
    if (scene->name) DrawText(8, HEIGHT - 12, scene->name);
}

static void Start(const Scene* scene) {
    VDP2(TVMD) = 0;
    BeginList();
    ShowList();
    ClearPicture();
    LoadLetters();
    StartSprites();
    BeginList();
    scene->start(scene->variant);
    DrawName(scene);
    ShowList();
    VDP2(TVMD) |= 0x8000;
}

static void Show(u32 number) {
    const Scene* scene = &scenes[number];
    Start(scene);
    for (u32 frame = 0; remote->scene == number; ChooseScene()) {
        WaitForFrame();
        if (scene->step) {
            BeginList();
            scene->step(frame);
            DrawName(scene);
            ShowList();
        }
        remote->shown = number << 16 | frame;
        if (remote->stopAt == 0 || frame < remote->stopAt) ++frame;
    }
}

void main(void) {
    StartSound();
    SetInterruptHandler(VBLANK_IN, (u32)CountBlanking);
    ChangeInterruptMask(~1u, 0);
    remote->scene %= sceneCount;
    for (;;) Show(remote->scene);
}
