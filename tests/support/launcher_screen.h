// The launcher's own window and frame loop for tests, on a screen that nobody sees: a key script
// plays while the test draws.
#pragma once

#include <SDL3/SDL.h>
#include <cstdlib>
#include <functional>
#include <gtest/gtest.h>
#include <imgui.h>
#include <memory>
#include <string>

#include "launcher/window/pages.h"
#include "launcher/window/window.h"
#include "tests/support/temporary_folder.h"

namespace support {

class Screen : public launcher::Pages {
  public:
    Screen(SDL_Window* window, std::function<void(Screen&)> draw)
        : window(window), draw(std::move(draw)) {}

    SDL_Window* window;
    int frameNumber = -1;  // Of the frame that is drawn, or was drawn last; from 0.
    bool ready = true, working = false;
    std::function<bool(const SDL_Event&)> onEvent = [](const SDL_Event&) { return false; };

    int page_count() const override { return 3; }
    bool busy() const override { return working; }
    bool ready_for_keys() const override { return ready; }
    bool consume(const SDL_Event& event) override { return onEvent(event); }
    void frame() override {
        ++frameNumber;
        const ImGuiViewport& viewport = *ImGui::GetMainViewport();
        ImGui::SetNextWindowPos(viewport.Pos);
        ImGui::SetNextWindowSize(viewport.Size);
        ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, {20, 20});
        ImGui::Begin("##screen", nullptr, ImGuiWindowFlags_NoDecoration);
        ImGui::PopStyleVar();
        draw(*this);
        ImGui::End();
    }

  private:
    std::function<void(Screen&)> draw;
};

// Draws from (20, 20) on in a window of 600 by 400, until the pictures are taken.
inline void Show(launcher::CommandLine line, const std::function<void(Screen&)>& draw) {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    setenv("SDL_RENDER_VSYNC", "0", 1);
    line.width = 600;
    line.height = 400;
    EXPECT_EQ(0, launcher::run_window(line, [&](SDL_Window* window) {
                  return std::make_unique<Screen>(window, draw);
              }));
    SDL_Quit();
}

inline void PlayKeys(const std::string& keys, const std::function<void(Screen&)>& draw) {
    const TemporaryFolder folder;
    launcher::CommandLine line;
    line.keys = keys;
    line.screenshot = folder / "picture";
    Show(line, draw);
    EXPECT_TRUE(std::filesystem::exists(folder / "picture.png"));
}

}  // namespace support
