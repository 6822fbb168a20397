// Each scene shows something that the console's video processors can do.
#pragma once

#include "hardware.h"

typedef struct {
    const char* name;
    void (*start)(u32 variant);  // Sets up layers and textures.
    void (*step)(u32 frame);     // Makes the VDP1's list of a frame; 0 = `start` did, for all.
    u32 variant;
} Scene;

extern const Scene scenes[];
extern const u32 sceneCount;

void StartCells(u32 variant);
