// The demo disc: a title, and behind it a scene for each thing that the board can do. Left and
// right on the pad go through them.
#include "layers.h"
#include "scenes.h"
#include "sound.h"
#include "sprites.h"
#include "system_manager.h"

// Whoever measures or compares a scene writes its number here before the start. It then stands
// still.
#define CHOSEN_SCENE (*(volatile u32*)0x060FFF00)
enum { STANDS_STILL = 0x80000000 };

static const struct Scene* const kScenes[] = {
    &kTitle,      &kCells,   &kDeepCells, &kTrueColors, &kBitmaps,
    &kLines,      &kTurning, &kPillar,    &kWindows,    &kShapeWindow,
    &kPriorities, &kShapes,  &kDots,      &kMixedDots,  &kCrowd,
};
enum { SCENES = sizeof kScenes / sizeof kScenes[0] };

static volatile u32 frames;

static void CountFrame(void) { ++frames; }

static void Draw(const struct Scene* scene, int time) {
    BeginShapes();
    scene->draw(time);
    AddText(8, HEIGHT - 12, scene->name);
    ShowShapes();
}

static void Show(const struct Scene* scene) {
    VDP2(TVMD) = 0;
    ClearLayers();
    HoldChord(0);
    scene->prepare();
    Draw(scene, 0);
    VDP2(TVMD) = 0x8000;
}

// Which way the pad leads since it was last asked.
static int PadStep(void) {
    static u32 held;
    const u32 buttons = ReadPad(), pressed = buttons & ~held;
    held = buttons;
    if (pressed & PAD_RIGHT) return 1;
    return pressed & PAD_LEFT ? SCENES - 1 : 0;
}

void main(void) {
    const u32 chosen = CHOSEN_SCENE;
    u32 scene = chosen & ~STANDS_STILL;
    if (scene >= SCENES) scene = 0;
    StartSprites(WIDTH, HEIGHT);
    StartSound();
    StartMusic();
    SetInterruptHandler(VBLANK_IN, (u32)CountFrame);
    ChangeInterruptMask(~1u, 0);
    Show(kScenes[scene]);

    for (int time = 0;;) {
        const u32 seen = frames;
        while (frames == seen) continue;
        const int step = PadStep();
        if (step != 0) {
            scene = (scene + step) % SCENES;
            time = 0;
            Show(kScenes[scene]);
        }
        if (!(chosen & STANDS_STILL)) ++time;
        Draw(kScenes[scene], time);
    }
}
