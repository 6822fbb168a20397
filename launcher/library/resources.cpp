#include "launcher/library/resources.h"

#include <system_error>

#include "launcher/core/folders.h"

namespace launcher {

std::filesystem::path resource_file(const std::string& name) {
    if (name.empty()) return {};
    const std::filesystem::path folder = launcher_folder();
    for (const std::filesystem::path& place : {folder, folder.parent_path() / "Resources"}) {
        std::error_code missing;
        if (std::filesystem::is_regular_file(place / name, missing)) return place / name;
    }
    return {};
}

}  // namespace launcher
