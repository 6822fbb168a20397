#pragma once

#include <filesystem>
#include <string>

namespace launcher {

// A file that comes with the launcher: beside it or, on macOS, among its application's resources.
// Empty when it isn't there.
std::filesystem::path resource_file(const std::string& name);

}  // namespace launcher
