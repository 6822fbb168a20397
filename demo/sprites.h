// The list of what the VDP1 draws.
#pragma once

#include "hardware.h"

// Where things lie in the VDP1's memory. Scenes keep their own from SCENE_MEMORY on.
enum {
    LETTERS = 0x10000,
    LETTER_COLORS = 0x10800,
    SCENE_MEMORY = 0x11000,
};

enum Control {
    NORMAL_SPRITE = 0,
    SCALED_SPRITE = 1,
    DISTORTED_SPRITE = 2,
    POLYGON = 4,
    POLYLINE = 5,
    LINE = 6,
    USER_CLIP = 8,
    SYSTEM_CLIP = 9,
    LOCAL_ORIGIN = 10,
    FLIP_X = 0x10,
    FLIP_Y = 0x20,
};

enum Mode {
    SHADOW = 1,
    HALF_BRIGHT = 2,
    HALF_TRANSPARENT = 3,
    GOURAUD = 4,
    COLORS_16 = 0 << 3,
    LOOKUP_COLORS = 1 << 3,
    COLORS_64 = 2 << 3,
    COLORS_128 = 3 << 3,
    COLORS_256 = 4 << 3,
    RGB_COLORS = 5 << 3,
    SOLID = 0x40,
    NO_END_CODES = 0x80,
    MESH = 0x100,
    CLIP_INSIDE = 0x400,
    CLIP_OUTSIDE = 0x600,
    FAST_SHRINK = 0x1000,
    TOP_BIT = 0x8000,
};

typedef volatile struct {
    u16 control, link, mode, color, texture, size;
    s16 xa, ya, xb, yb, xc, yc, xd, yd;
    u16 gouraud, unused;
} Command;

typedef struct {
    u32 address;
    u32 width, height;
} Texture;

typedef struct {
    s32 x, y;
} Point;

// A new list is made while the last one may still be drawn from.
void StartSprites(void);
void BeginList(void);
void ShowList(void);

Command* AddCommand(u32 control, u32 mode, u32 color);
Command* AddSprite(u32 mode, u32 color, const Texture* texture, s32 x, s32 y);
Command* AddShape(u32 control, u32 mode, u32 color, const Point* corners);
void SetTexture(Command* command, const Texture* texture);
