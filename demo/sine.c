#include "sine.h"

// A parabola for each half wave, bent towards the true form.
int Sine(int angle) {
    enum { HALF = 512 };
    const int x = angle & (HALF - 1);
    const int arc = x * (HALF - x) / 4;
    const int height = arc + ((arc * arc >> 14) - arc) * 58 / 256;
    return angle & HALF ? -height : height;
}

int Cosine(int angle) { return Sine(angle + 256); }
