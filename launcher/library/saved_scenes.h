// Scenes that the player has exported from games: folders of files that a web page shows.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace ostrel::scenes {

enum class Kind : uint8_t { Scene, Clip, Stage };

struct Saved {
    std::filesystem::path folder;
    std::filesystem::path picture;  // Empty when it has none.
    Kind kind = Kind::Scene;
    std::string stage = "";  // Its name, of a whole one.
    double seconds = 0;      // Of a clip.
    int64_t date = 0;        // In seconds since 1970.
};

// Of a game's "exports" folder, the newest first.
std::vector<Saved> FindSaved(const std::filesystem::path& exports);
// What stands behind a key. Scenes are described by games of every age, not all in sound JSON.
std::string FieldText(std::string_view json, std::string_view key);

}  // namespace ostrel::scenes
