// Where the covers of games lie, below the launcher's own folder, and where they come from. A game
// may have several; they are counted from 0. The player's own comes before all others.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "common/settings_file.h"
#include "launcher/core/game_arguments.h"

namespace launcher {

std::filesystem::path covers_folder();
bool own_cover(const std::filesystem::path& folder, const std::string& id);
std::filesystem::path downloaded_cover(const std::filesystem::path& folder, const std::string& id,
                                       int index);
// The one that a game shows: empty when it has none at all.
std::filesystem::path find_cover(const std::filesystem::path& folder, const std::string& id,
                                 int index);

// "A || B" names two.
std::vector<std::string> cover_names(std::string_view text);
// A name may be an address itself.
std::string cover_url(const std::string& base, const std::string& name);

int cover_choice(const ostrel::Ini& ini, const std::string& id);
// How many the player may choose from.
int covers_to_choose(const std::filesystem::path& folder, const Target& game);

}  // namespace launcher
