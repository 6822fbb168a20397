// What a player sends when asking for help: their system, the game's last runs and its settings, in
// one text. It is made for others to read, so it names neither their home folder nor an address on
// the internet.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace launcher {

// Three lines: the version, the system and the language. `game` is the title of one among several.
std::string log_about(const std::string& language, const std::string& game = "");

// With the last lines of each log, or all of it.
std::string log_text(const std::string& about, const std::filesystem::path& game_folder,
                     std::optional<int> lines);

// As a new file in the player's Downloads folder, on the desktop or beside the logs, whichever
// there is. `folder` becomes where it was tried; the path is empty when it failed.
std::filesystem::path save_report(const std::string& text, const std::filesystem::path& game_folder,
                                  std::filesystem::path& folder, const std::string& game = "");

// "~" in place of the home folder.
std::string hide_home(std::string_view text);

}  // namespace launcher
