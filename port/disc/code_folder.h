#pragma once

#include <filesystem>

namespace port {

class DiscFiles;

// Where a disc's translated code is kept. The folder is named by what is on the disc, in whatever
// image it comes. Empty when the system has no place for it.
std::filesystem::path CodeFolder(const DiscFiles& disc);

}  // namespace port
