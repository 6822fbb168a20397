// What the game's discs call their files, characters and saves. A disc whose names differ works
// with a text file that replaces them one by one: a line "id = name" for each.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace trevask {

// The file may be missing.
void LoadDiscNames(const std::filesystem::path& path);

// The ids stand in disc_names.cpp.
const std::string& DiscName(std::string_view id);

}  // namespace trevask
