// What flies about for a moment when someone is hit or falls.
#pragma once

#include "duel.h"

void ClearSparks(void);
// A guarded blow is 0, a light one 1, a heavy one 2.
void AddSpark(const struct Point* at, int strength);
void AddDust(const struct Point* at);
void AddShards(const struct Point* at);
void MoveSparks(void);
void DrawSparks(void);
