// The layers: writing above all, the hills behind the sprites, and the sky.
#pragma once

#include "duel.h"

void StartScreen(void);
void SwitchScreen(int on);
