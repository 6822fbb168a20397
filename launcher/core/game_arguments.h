// The games that the launcher serves, and what it tells their programs when it starts them.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "common/child_process.h"
#include "common/settings_file.h"
#include "launcher/core/description.h"

namespace launcher {

struct Target {
    const Description* description;
    std::string id;
    std::string title;
    std::string program_name;
    // Where the launcher's settings have the game's disc, and its display switches.
    std::string game_section;
    std::string display_section;
    std::filesystem::path folder;
    bool at_start = false;  // The launcher starts it by itself as it opens.
};

// This launcher has one.
std::vector<Target> all_launches();

// The disc that the player chose; empty when they haven't.
std::string game_file(const ostrel::Ini& ini, const Target& target);
std::filesystem::path program_path(const std::string& program_name);

// Where a switch is stored; and whether it is on, and so is what it needs.
std::string toggle_section(const Target& target, const Toggle& toggle);
bool toggle_on(const ostrel::Ini& ini, const Target& target, std::string_view key);

// All by the launcher's settings.
std::vector<std::string> arguments_for(const ostrel::Ini& ini, const Target& target);
GameProcess::Environment environment_for(const ostrel::Ini& ini, const Target& target);

}  // namespace launcher
