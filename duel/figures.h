// Draws the fighters, and what flies about when they hit.
#pragma once

#include "duel.h"

void StartFigures(void);
// What the fighter wears now, in his colours.
void DyeClothes(int player);
void DrawFighters(void);
