// The player's disc: which it is, and whether it is the game.
#pragma once

#include <cstddef>
#include <imgui.h>

#include "launcher/core/disc_check.h"

class App;

namespace launcher {

void file_card(App& app, size_t slot, float width);
// What the check said, in the margin beside a card's row.
void file_mark(ImVec2 row, FileCheck::State state);

}  // namespace launcher
