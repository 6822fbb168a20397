#include "port/media/soundtrack_folder.h"

#include <algorithm>
#include <initializer_list>
#include <string_view>
#include <system_error>

#include "common/text.h"

namespace port {
namespace {

namespace fs = std::filesystem;

// Sorted, so that the same folder gives the same music on every machine.
std::vector<fs::path> Entries(const fs::path& folder) {
    std::vector<fs::path> entries;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        entries.push_back(entry->path());
    }
    std::ranges::sort(entries, {}, &fs::path::native);
    return entries;
}

bool HasExtension(const fs::path& path, std::initializer_list<std::string_view> extensions) {
    return std::ranges::find(extensions, ostrel::LowerCase(path.extension().native())) !=
           extensions.end();
}

void AddDiscImages(const fs::path& folder, int levels, std::vector<fs::path>& images) {
    for (const fs::path& path : Entries(folder)) {
        std::error_code ignored;
        if (HasExtension(path, {".cue", ".chd"})) images.push_back(path);
        if (levels > 0 && fs::is_directory(path, ignored)) AddDiscImages(path, levels - 1, images);
    }
}

}  // namespace

std::map<std::string, fs::path> FindMusicFiles(const fs::path& folder) {
    std::map<std::string, fs::path> files;
    for (const fs::path& path : Entries(folder)) {
        if (!HasExtension(path, {".ogg", ".oga", ".flac", ".mp3", ".wav"})) continue;
        files.emplace(ostrel::LowerCase(path.stem().native()), path);
    }
    return files;
}

std::vector<fs::path> FindDiscImages(const fs::path& folder) {
    std::vector<fs::path> images;
    AddDiscImages(folder, 2, images);
    std::ranges::sort(images, {}, &fs::path::native);
    return images;
}

}  // namespace port
