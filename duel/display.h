// What is written over a fight: names, gauges, the clock, and what is called out.
#pragma once

#include "duel.h"

void ClearDisplay(void);
// Large letters across the middle; none to take them away.
void CallOut(const char* text, int ink);
// The gauges sink slowly to what is left.
void MoveGauges(void);
