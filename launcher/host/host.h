// What the launcher asks of the computer that it runs on. Tests put answers of their own in the
// places, so that none of them shows a box, opens a browser or shuts a computer down.
#pragma once

#include <SDL3/SDL_messagebox.h>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace launcher {

struct Command {
    std::filesystem::path program;
    std::vector<std::string> arguments;
};

struct Host {
    // The launcher's own program; empty when the system doesn't tell.
    std::function<std::filesystem::path()> own_path;
    // Where the system keeps what a program of that name writes; the folder is made. May be empty.
    std::function<std::filesystem::path(const std::string& name)> user_folder;
    // The id of the button pressed, or nothing when the box can't be shown.
    std::function<std::optional<int>(const SDL_MessageBoxData&)> show_box;
    std::function<void(const std::string& address)> open_address;
    // Without a program the launcher can't do it here.
    Command restart, shut_down;
};

Host& host();

// Each system's own file gives these.
std::filesystem::path system_own_path();
Command system_restart();
Command system_shut_down();

}  // namespace launcher
