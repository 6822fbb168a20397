#include "launcher/host/host.h"

namespace launcher {

std::filesystem::path system_own_path() {
    std::error_code ignored;
    return std::filesystem::read_symlink("/proc/self/exe", ignored);
}

// The launcher is only developed here, and a developer's computer stays on.
Command system_restart() { return {}; }
Command system_shut_down() { return {}; }

}  // namespace launcher
