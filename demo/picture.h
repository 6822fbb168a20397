// What every scene starts from, and what many need.
#pragma once

#include "hardware.h"

// An empty picture: all layers off, all memories zero, sprites in front of everything.
void ClearPicture(void);

void SetBackColor(u16 color);

// Tells the VDP2 where a table of its memory begins.
void SetTable(u32 reg, u32 address);

// Gives all planes of layer NBG0 to NBG3, or all sixteen of the rotated layer, the same number.
enum { ROTATED = 4 };
void SetPlanes(u32 layer, u32 number);

// Angles go round in TURN steps. The result is ONE times the sine.
enum { TURN = 1024, ONE = 0x10000 };
s32 Sine(u32 angle);
static inline s32 Cosine(u32 angle) { return Sine(angle + TURN / 4); }

u32 SquareRoot(u32 value);
