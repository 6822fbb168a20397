// Debug switches are environment variables; one that is present is on, whatever its value. Keep the
// answer in a static variable: a switch is read once.
#pragma once

#include <cstdlib>

namespace trevask {

inline bool DebugSwitch(const char* name) { return std::getenv(name) != nullptr; }

}  // namespace trevask
