#pragma once

#include <SDL3/SDL_video.h>
#include <functional>
#include <memory>

#include "launcher/core/command_line.h"

namespace launcher {

class Pages;

// Opens the launcher's window and shows the pages in it until it is closed or the pictures that the
// command line asks for are taken. The pages are made when there is something to draw them with.
// Returns the program's exit code.
int run_window(const CommandLine& line,
               const std::function<std::unique_ptr<Pages>(SDL_Window*)>& make_pages);

}  // namespace launcher
