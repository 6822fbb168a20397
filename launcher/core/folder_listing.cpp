#include "launcher/core/folder_listing.h"

#include <algorithm>
#include <system_error>
#include <utility>

#include "common/text.h"

namespace launcher {

namespace fs = std::filesystem;

bool matches_pattern(const fs::path& file, std::string_view pattern) {
    const std::string extension = ostrel::LowerCase(file.extension().string());
    const std::string lower = ostrel::LowerCase(pattern);
    return std::ranges::any_of(ostrel::Split(lower, ';'), [&](std::string_view item) {
        return item == "*" || (extension.size() > 1 && item == extension.substr(1));
    });
}

std::vector<FolderEntry> list_folder(const fs::path& folder, std::string_view pattern) {
    // Names are compared without their case, which is worked out once for each.
    std::vector<std::pair<std::string, FolderEntry>> found;
    std::error_code error;
    fs::directory_iterator entry(folder, fs::directory_options::skip_permission_denied, error);
    for (; !error && entry != fs::directory_iterator(); entry.increment(error)) {
        std::string name = entry->path().filename().string();
        if (name.empty() || name.front() == '.') continue;
        std::error_code unreadable;
        const bool isFolder = entry->is_directory(unreadable);
        if (!isFolder && !matches_pattern(entry->path(), pattern)) continue;
        std::string key = (isFolder ? '0' : '1') + ostrel::LowerCase(name);
        found.emplace_back(std::move(key), FolderEntry{std::move(name), isFolder});
    }
    std::ranges::sort(found, {}, &std::pair<std::string, FolderEntry>::first);

    std::vector<FolderEntry> entries;
    entries.reserve(found.size());
    for (auto& item : found) entries.push_back(std::move(item.second));
    return entries;
}

fs::path plain_folder(const fs::path& folder) {
    const fs::path plain = folder.lexically_normal();
    return plain.has_filename() || plain == plain.root_path() ? plain : plain.parent_path();
}

}  // namespace launcher
