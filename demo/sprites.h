// Lists of what the sprite processor draws in each frame.
#pragma once

#include "hardware.h"

// What a shape is, with its flips and the point that a scaled sprite grows from.
enum {
    NORMAL_SPRITE = 0x0,
    SCALED_SPRITE = 0x1,
    DISTORTED_SPRITE = 0x2,
    POLYGON = 0x4,
    POLYLINE = 0x5,
    LINE = 0x6,
    USER_CLIP = 0x8,
    SYSTEM_CLIP = 0x9,
    FLIP_X = 0x10,
    FLIP_Y = 0x20,
    FROM_TOP_LEFT = 0x500,
    FROM_CENTER = 0xA00,
    FROM_BOTTOM_RIGHT = 0xF00,
};

// How its dots are drawn.
enum {
    SHADOW = 0x01,
    HALF_BRIGHT = 0x02,
    HALF_TRANSPARENT = 0x03,
    SHADED = 0x04,
    BANK_OF_16 = 0x00,
    TABLE_OF_16 = 0x08,
    BANK_OF_64 = 0x10,
    BANK_OF_128 = 0x18,
    BANK_OF_256 = 0x20,
    RGB_DOTS = 0x28,
    ALL_DOTS = 0x40,
    NO_END_CODES = 0x80,
    MESH = 0x100,
    CLIPPED = 0x400,
    CLIPPED_OUTSIDE = 0x600,
    FAST_SHRINK = 0x1000,
};

// A polygon of this colour shows its shades as they are.
enum { PLAIN_GRAY = 0xC210 };

struct Shape {
    u16 kind, mode, color;
    u16 picture;  // Where its dots lie, in steps of 8 bytes.
    u16 width, height;
    short corners[4][2];
    u16 shades[4];
};

enum { FREE_SPRITE_RAM = 0x20000 };  // Pictures and colour tables lie from here on.

// Writes dots of 4, 8 or 16 bits; `dot` gives each one's value. Returns where the picture lies.
u16 MakePicture(u32 address, u32 bits, int width, int height, u32 (*dot)(int x, int y));

// The picture's size in the sprites' dots.
void StartSprites(int width, int height);
void BeginShapes(void);
void AddShape(const struct Shape* shape);
void AddText(int x, int y, const char* text);
// The list is drawn from the next frame on.
void ShowShapes(void);
