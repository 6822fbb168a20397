#include <mach-o/dyld.h>
#include <sys/sysctl.h>

#include "common/child_process.h"
#include "launcher/host/host.h"

namespace launcher {
namespace {

// Asks as the Apple menu does: open programs may still save their work.
Command TellLoginWindow(const std::string& event) {
    return {"/usr/bin/osascript",
            {"-e", "tell application \"loginwindow\" to «event " + event + "»"}};
}

}  // namespace

std::filesystem::path system_own_path() {
    char path[4096];
    uint32_t size = sizeof path;
    return _NSGetExecutablePath(path, &size) == 0 ? path : "";
}

std::string system_version() {
    char version[64] = "";
    size_t size = sizeof version;
    return sysctlbyname("kern.osproductversion", version, &size, nullptr, 0) == 0 ? version : "";
}

void system_show_file(const std::filesystem::path& file) {
    run_program("/usr/bin/open", {"-R", file});
}

bool system_has_launch_agents() { return true; }

Command system_restart() { return TellLoginWindow("aevtrrst"); }
Command system_shut_down() { return TellLoginWindow("aevtrsdn"); }

Command system_unpack(const std::filesystem::path& archive, const std::filesystem::path& folder) {
    return {"/usr/bin/ditto", {"-x", "-k", archive, folder}};
}

std::vector<std::filesystem::path> system_fonts() {
    return {"/System/Library/Fonts/Supplemental/Arial Unicode.ttf",
            "/System/Library/Fonts/Hiragino Sans GB.ttc"};
}

}  // namespace launcher
