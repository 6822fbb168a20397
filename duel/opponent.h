#pragma once

#include "duel.h"

// Presses the buttons of those whom nobody plays. `skill` goes from 0 to 8.
void PlayOpponents(int skill);
