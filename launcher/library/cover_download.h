#pragma once

#include <filesystem>
#include <functional>
#include <string>

namespace launcher {

enum class CoverAnswer {
    Kept,
    Missing,  // The server has no picture there.
    Failed,   // Others won't do better now.
};

// A cover that was there stays unless a whole one comes in its place. After a
// failure `message` says why, translated. `go_on` is asked now and then.
CoverAnswer download_cover(const std::string& address, const std::filesystem::path& target,
                           std::string& message, const std::function<bool()>& go_on);

}  // namespace launcher
