// The demo's scenes: the title, and one for each thing that the board can show.
#pragma once

#include "hardware.h"

struct Scene {
    const char* name;
    void (*prepare)(void);   // Fills the layers, which nothing shows yet.
    void (*draw)(int time);  // Its shapes and its movements, for every frame.
};

extern const struct Scene kTitle, kCells, kDeepCells, kTrueColors, kBitmaps, kLines, kTurning,
    kPillar, kWindows, kShapeWindow, kPriorities, kShapes, kDots, kMixedDots, kCrowd;
