// The pictures that the game has on its discs, as files for the player.
#pragma once

#include <string>

namespace port {

std::string PicturesFolder();

// How many files were written; -1 when something failed, which `message` tells the player.
int ExportPictures(const std::string& folder, std::string& message);

}  // namespace port
