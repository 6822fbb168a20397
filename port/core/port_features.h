// The port's own settings, which stand among the game's features.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "port/core/options.h"

namespace port {

// Adds them to the game's, which must be registered by then: some depend on what the game offers.
// Harmless when called again.
void RegisterPortFeatures();

// Registers all features and gives them as the launcher reads them, a line for each.
std::string ListFeatures();

// The first name in a list like "A,-B,C=2" that belongs to no feature; or nothing.
std::string UnknownFeature(std::string_view list);

// What the player is told about the two kinds of full screen. `keys` are those that switch to it.
std::string BorderlessDescription(std::string_view keys, bool arcade);

// The shader preset that the picture is drawn through; empty = none. Presets that come with the
// program stand in or near the program's folder.
std::string ShaderPreset(const Options& options, const std::filesystem::path& programFolder);

}  // namespace port
