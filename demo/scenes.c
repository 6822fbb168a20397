#include "scenes.h"

#define COUNT(list) (sizeof(list) / sizeof *(list))

const Scene scenes[] = {
    {"CELLS OF 16 COLORS", StartCells, 0, 0},         {"CELLS OF 256 COLORS", StartCells, 0, 1},
    {"CELLS OF 2,048 COLORS", StartCells, 0, 2},      {"CELLS OF 32,768 COLORS", StartCells, 0, 3},
    {"CELLS OF 16 MILLION COLORS", StartCells, 0, 4},
};
const u32 sceneCount = COUNT(scenes);
