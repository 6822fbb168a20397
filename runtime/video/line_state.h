// What the VDP2 keeps from line to line, and the buffers that one line is drawn in.
#pragma once

#include <cstdint>

#include "runtime/video/vdp2_registers.h"

namespace trevask::video {

inline constexpr uint32_t kMaxWidth = 704;
inline constexpr uint32_t kMaxMargin = 320;  // At low resolution, at each side.
inline constexpr uint32_t kMaxLine = kMaxWidth + 2 * 2 * kMaxMargin;

// A normal layer's scrolling within the frame, with 8 fraction bits.
struct ScrollState {
    uint32_t x, y;
    uint32_t zoom;
    uint32_t table;  // Where its next line scroll entry stands.
};

// Where a rotation parameter set's next line starts, with 10 fraction bits.
struct RotationState {
    uint32_t x, y;
    uint32_t coefficient;
};

// A line's map coordinates by one parameter set: (k * (start + dot * step) >> 16) + view.
struct RotationLineSetup {
    int32_t startX, startY;
    int32_t stepX, stepY;
    int32_t kx, ky;
    int32_t viewX, viewY;
    bool transparent;  // By the line's coefficient.
    bool byDot;        // Each dot has a coefficient of its own.
    uint32_t coefficient;
    int32_t coefficientStep;
};

// Where each dot of a line lies in the map, and which ones a coefficient takes away.
struct RotationMap {
    static constexpr uint32_t kDots = kMaxWidth / 2 + 2 * kMaxMargin;
    uint32_t x[kDots], y[kDots];
    uint8_t transparent[kDots];
};

struct LineBuffers {
    static constexpr uint32_t kSpare = 8;  // A cell's row is written whole, over either end.

    // Colours with their priority in the top byte, 0 = nothing there. RBG0, then NBG0 to NBG3.
    uint32_t layers[5][kSpare + kMaxLine + kSpare];
    uint32_t sprites[kMaxWidth];
    uint8_t spriteShadows[kMaxWidth];
    uint8_t spriteBits[kMaxWidth];  // The dot's shadow or window bit.

    // 1 where the screen is hidden.
    uint8_t layerWindows[5][kMaxLine];
    uint8_t spriteWindow[kMaxLine];
    uint8_t rotationWindow[kMaxWidth];

    uint32_t* Layer(Screen screen) { return layers[screen - kRbg0] + kSpare; }
    uint8_t* Window(Screen screen) { return layerWindows[screen - kRbg0]; }
};

}  // namespace trevask::video
