#include "launcher/window/frame_loop.h"

#include <SDL3/SDL_timer.h>
#include <imgui.h>
#include <imgui_impl_sdl3.h>
#include <imgui_impl_sdlrenderer3.h>

#include "launcher/ui/animation.h"
#include "launcher/ui/theme.h"
#include "launcher/window/pages.h"

namespace launcher {

FrameLoop::FrameLoop(SDL_Window* window, SDL_Renderer* renderer, Pages& pages,
                     const CommandLine& line)
    : window(window),
      renderer(renderer),
      pages(pages),
      touch(window),
      script(window, renderer, line),
      photographed(!line.screenshot.empty()),
      lastFrame(SDL_GetTicksNS()) {}

bool FrameLoop::turn() {
    constexpr int kSleep = 250, kMinimizedPause = 50;  // ms
    // The event that ends the sleep stays in the queue.
    if (sleeps()) SDL_WaitEventTimeout(nullptr, kSleep);
    take_events();
    if (SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED) {
        pages.minimized();
        SDL_Delay(kMinimizedPause);
        return running;
    }
    begin_frame();
    touch.glide();
    script.before_drawing(pages);
    pages.frame();
    ImGui::Render();
    draw();
    if (!script.after_drawing(pages)) running = false;
    SDL_RenderPresent(renderer);
    return running;
}

bool FrameLoop::sleeps() const {
    const SDL_WindowFlags flags = SDL_GetWindowFlags(window);
    const bool inFront = (flags & SDL_WINDOW_INPUT_FOCUS) != 0 &&
                         (flags & (SDL_WINDOW_HIDDEN | SDL_WINDOW_OCCLUDED)) == 0;
    return !photographed && !inFront && !ui::animating() && !pages.busy();
}

void FrameLoop::take_events() {
    constexpr int kFramesToSettle = 3;
    for (SDL_Event event; SDL_PollEvent(&event);) {
        route(event);
        follow_display(event);
        ui::request_frames(kFramesToSettle);
    }
}

void FrameLoop::route(SDL_Event& event) {
    const bool isKey = event.type == SDL_EVENT_KEY_DOWN || event.type == SDL_EVENT_KEY_UP;
    if (isKey && event.key.scancode == SDL_SCANCODE_AC_BACK) {
        event.key.scancode = SDL_SCANCODE_ESCAPE;
        event.key.key = SDLK_ESCAPE;
    }
    if (!touch.event(event) && !pages.consume(event)) ImGui_ImplSDL3_ProcessEvent(&event);
    if (event.type == SDL_EVENT_QUIT || event.type == SDL_EVENT_WINDOW_CLOSE_REQUESTED) {
        running = false;
    }
}

void FrameLoop::follow_display(const SDL_Event& event) {
    if (event.type == SDL_EVENT_SYSTEM_THEME_CHANGED) follow_system_theme(window);
    const bool moved = event.type == SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED ||
                       event.type == SDL_EVENT_WINDOW_DISPLAY_CHANGED;
    if (!moved || event.window.windowID != SDL_GetWindowID(window)) return;
    const float scale = display_scale(window);
    if (scale == ui::scale()) return;
    ui::apply_style(scale);
    ui::load_fonts();
}

void FrameLoop::begin_frame() {
    // Pictures come out the same however fast they are drawn.
    constexpr float kPhotographedFrame = 1 / 60.0f;
    constexpr ImGuiConfigFlags kNavigation =
        ImGuiConfigFlags_NavEnableKeyboard | ImGuiConfigFlags_NavEnableGamepad;
    ImGuiIO& io = ImGui::GetIO();
    if (pages.navigation_paused()) {
        io.ConfigFlags &= ~kNavigation;
    } else {
        io.ConfigFlags |= kNavigation;
    }
    pads.update(pages.pad_test_joystick);

    const Uint64 now = SDL_GetTicksNS();
    const float passed = static_cast<float>(now - lastFrame) / SDL_NS_PER_SECOND;
    lastFrame = now;
    ui::begin_frame(photographed ? kPhotographedFrame : passed);
    ImGui_ImplSDLRenderer3_NewFrame();
    ImGui_ImplSDL3_NewFrame();
    if (photographed) io.DeltaTime = kPhotographedFrame;
    ImGui::NewFrame();
}

void FrameLoop::draw() {
    const ImVec2 pixels = ImGui::GetIO().DisplayFramebufferScale;
    SDL_SetRenderScale(renderer, pixels.x, pixels.y);
    const ImVec4 colour = ImGui::ColorConvertU32ToFloat4(ui::palette().background);
    SDL_SetRenderDrawColorFloat(renderer, colour.x, colour.y, colour.z, 1);
    SDL_RenderClear(renderer);
    ImGui_ImplSDLRenderer3_RenderDrawData(ImGui::GetDrawData(), renderer);
}

float display_scale(SDL_Window* window) {
    SDL_DisplayID display = window == nullptr ? 0 : SDL_GetDisplayForWindow(window);
    if (display == 0) display = SDL_GetPrimaryDisplay();
    const float scale = SDL_GetDisplayContentScale(display);
    return scale > 0 ? scale : 1;
}

void follow_system_theme(SDL_Window* window) {
    ui::set_dark(SDL_GetSystemTheme() != SDL_SYSTEM_THEME_LIGHT);
    ui::apply_style(display_scale(window));
}

}  // namespace launcher
