#include "launcher/app/dropped_files.h"

#include <algorithm>
#include <utility>

#include "launcher/core/folder_listing.h"

namespace launcher {

bool DroppedFiles::consume(const SDL_Event& event) {
    switch (event.type) {
        case SDL_EVENT_DROP_BEGIN: files.clear(); return true;
        case SDL_EVENT_DROP_FILE:
            if (event.drop.data != nullptr) files.emplace_back(event.drop.data);
            return true;
        case SDL_EVENT_DROP_COMPLETE: complete = true; return true;
        default: return false;
    }
}

std::optional<std::string> DroppedFiles::take(std::string_view pattern) {
    if (!std::exchange(complete, false) || files.empty()) return std::nullopt;
    const std::vector<std::string> dropped = std::exchange(files, {});
    const auto named = std::ranges::find_if(
        dropped, [&](const std::string& file) { return matches_pattern(file, pattern); });
    return named != dropped.end() ? *named : dropped.front();
}

}  // namespace launcher
