// The files in which a player finds his moves again: a row for each as it was done, and a table of
// all moves of each character.
#pragma once

#include <cstdint>
#include <string>

#include "game/training/state.h"

namespace kr::training {

std::string CharacterName(uint32_t character);
// As players write it: the direction as a number pad's digit, then the buttons.
std::string InputText(uint8_t input);
// Where an attack hits.
const char* LevelText(const TrackedMove& move);

// Writes the player's last move once it is known what came of it, or when a new one begins.
void LogMove(int player, bool newMove);
// Every frame; they are written when the table has not changed for a moment.
void WriteMoveFiles();

}  // namespace kr::training
