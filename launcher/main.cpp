#include <SDL3/SDL_init.h>
#include <cstdio>

#include "common/version.h"
#include "launcher/core/build_settings.h"
#include "launcher/core/command_line.h"
#include "launcher/core/folders.h"
#include "launcher/core/play_directly.h"

int main(int argc, char** argv) {
    const launcher::CommandLine line = launcher::read_command_line({argv + 1, argv + argc});
    SDL_SetAppMetadata("Korvane", ostrel::kVersion, launcher::kIdentifier);
    int status = 1;
    if (launcher::prepare_folders(line.screenshot.empty())) {
        if (line.play) {
            status = launcher::play_directly(line.game, line.game_arguments);
        } else {
            std::fputs("korvane-launcher: there is no window yet; --play starts the game\n",
                       stderr);
        }
    }
    SDL_Quit();
    return status;
}
