#include "launcher/host/host.h"

#include <SDL3/SDL_filesystem.h>
#include <SDL3/SDL_misc.h>
#include <SDL3/SDL_stdinc.h>
#include <memory>

namespace launcher {
namespace {

std::filesystem::path UserFolder(const std::string& name) {
    const std::unique_ptr<char, decltype(&SDL_free)> path(SDL_GetPrefPath("", name.c_str()),
                                                          SDL_free);
    return path != nullptr ? path.get() : "";
}

std::optional<int> ShowBox(const SDL_MessageBoxData& box) {
    int button = 0;
    if (!SDL_ShowMessageBox(&box, &button)) return std::nullopt;
    return button;
}

}  // namespace

Host& host() {
    static Host computer = {
        .own_path = system_own_path,
        .user_folder = UserFolder,
        .show_box = ShowBox,
        .open_address = [](const std::string& address) { SDL_OpenURL(address.c_str()); },
        .restart = system_restart(),
        .shut_down = system_shut_down(),
    };
    return computer;
}

}  // namespace launcher
