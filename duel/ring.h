// The place where they fight: the ring's floor, and what lies around it.
#pragma once

#include "duel.h"

enum { STAGES = 4 };

void PrepareRing(int stage);
void DrawRing(void);
// Leaves nothing but black, until the next ring.
void HideStage(void);
