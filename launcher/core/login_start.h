// Opening the launcher when the player signs in to the computer: a launch agent of theirs does.
#pragma once

#include <string>

namespace launcher {

bool can_start_with_computer();
bool starts_with_computer();
// On failure `error` says which file is as it was.
bool set_starts_with_computer(bool on, std::string& error);
// Once the launcher has been moved, the agent must learn where it is.
void refresh_starts_with_computer();

}  // namespace launcher
