#pragma once

#include "duel.h"

// Puts a move in force at once.
void BeginMove(union Fighter* fighter, int move);
void PutOnArmour(int player);
