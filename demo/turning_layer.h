// The table by which the turning layer is seen.
#pragma once

#include "layers.h"

// As the hardware reads it; all but the points in 65536ths. The screen's dots, `start` the first,
// are turned by the matrix, stretched, and shifted to their place in the layer.
struct View {
    int start[3], lineStep[2], dotStep[2], matrix[6];
    short eye[4], middle[4];
    int shift[2], stretch[2];
    u32 coefficient;  // Which one the first line takes.
    int nextLine, nextDot;
};

enum { VIEW = 0x7F800, ONE = 0x10000 };

void SetView(const struct View* view);
