#pragma once

#include <string>

namespace ostrel {

// Empty also for a variable that isn't set.
std::string EnvironmentValue(const char* name);

}  // namespace ostrel
