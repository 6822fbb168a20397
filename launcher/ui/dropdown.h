#pragma once

#include <string>
#include <vector>

namespace ui {

// Shows the chosen entry and lets the player choose another from a list, which can be searched when
// it is long. True in the frame in which one is picked, be it the same. Entries are English.
bool dropdown(const char* id, const std::vector<std::string>& entries, int& chosen, float width);

}  // namespace ui
