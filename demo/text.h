// Words on the picture, drawn by the VDP1.
#pragma once

#include "hardware.h"

enum { LETTER_WIDTH = 6, LETTER_HEIGHT = 8 };

void LoadLetters(void);

// Adds the text to the VDP1's list. There are capitals, digits and the usual signs.
void DrawText(s32 x, s32 y, const char* text);
void DrawNumber(s32 x, s32 y, u32 number);
