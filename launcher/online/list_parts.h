// What the lists of the online service have in common.
#pragma once

#include "launcher/ui/card.h"

namespace launcher {

// The heading of a list, and how often it is asked for. With a `refresh` of 0 seconds the player
// does that: true when they want it now.
bool live_label(const char* label, float width, int refresh, bool asking);

// In place of a list.
void empty_row(ui::Card& card, const char* text, bool spinner = false);

}  // namespace launcher
