#pragma once

#include <filesystem>

namespace ostrel {

// Where the player's system wants a program to keep its files; it is made if need be. Empty when
// there is no such place.
std::filesystem::path PreferencesFolder(const char* organisation, const char* program);

}  // namespace ostrel
