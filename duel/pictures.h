// Pictures from the disc that fill the screen.
#pragma once

#include "duel.h"

// False when the disc has none of that name.
int LoadPicture(const char* name);
void DrawPicture(void);
// The file of a fighter's portrait.
const char* PortraitOf(int character);
