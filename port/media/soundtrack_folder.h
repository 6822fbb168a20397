// What there is to play in a soundtrack's folder.
#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace port {

// The sound files of the folder itself, by their lower-case names without the extension.
std::map<std::string, std::filesystem::path> FindMusicFiles(const std::filesystem::path& folder);
// Sorted, from the folder and two levels of folders in it.
std::vector<std::filesystem::path> FindDiscImages(const std::filesystem::path& folder);

}  // namespace port
