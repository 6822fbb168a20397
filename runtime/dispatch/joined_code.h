// Translated code that is made while the game runs, in a library of its own.
#pragma once

#include <filesystem>

namespace trevask {

// Between two frames: what the library holds is used from now on, and nothing else changes. False,
// and a line that tells why, when it was cut short or made for another release.
bool JoinCode(const std::filesystem::path& library);

}  // namespace trevask
