#include <SDL3/SDL_init.h>
#include <imgui.h>
#include <memory>

#include "common/version.h"
#include "launcher/core/build_settings.h"
#include "launcher/core/command_line.h"
#include "launcher/core/folders.h"
#include "launcher/core/play_directly.h"
#include "launcher/ui/text.h"
#include "launcher/window/pages.h"
#include "launcher/window/window.h"

namespace {

// What the window shows until the launcher has pages.
class NoPages : public launcher::Pages {
  public:
    NoPages() {
        ui::set_menu_look(true);
        ui::apply_style(ui::scale());
    }
    int page_count() const override { return 1; }
    void frame() override {
        ImGui::SetNextWindowPos({ui::px(44), ui::px(40)});
        ImGui::Begin("##root", nullptr,
                     ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_AlwaysAutoResize);
        ui::text("Korvane", ui::Font::Semibold, 16, ui::palette().text);
        ui::gap(8);
        ui::text("korvane-launcher --play starts the game.", ui::Font::Regular, 14,
                 ui::palette().muted);
        ImGui::End();
    }
};

int Run(const launcher::CommandLine& line) {
    if (!launcher::prepare_folders(line.screenshot.empty())) return 1;
    if (line.play) return launcher::play_directly(line.game, line.game_arguments);
    return launcher::run_window(line, [](SDL_Window*) { return std::make_unique<NoPages>(); });
}

}  // namespace

int main(int argc, char** argv) {
    SDL_SetAppMetadata("Korvane", ostrel::kVersion, launcher::kIdentifier);
    const int status = Run(launcher::read_command_line({argv + 1, argv + argc}));
    SDL_Quit();
    return status;
}
