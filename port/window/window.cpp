#include "port/window/window.h"

#include <SDL3/SDL.h>
#include <cstdio>
#include <utility>

#include "runtime/game_registry.h"
#include "runtime/video/gpu/gpu.h"

namespace port {
namespace {

constexpr float kPictureAspect = 4.0f / 3.0f;

// As a window without edges, for overlays and recorders, instead of taking the screen over.
bool WantsBorderless() { return trevask::FeatureOn("display_borderless"); }

}  // namespace

Window::~Window() {
    SDL_DestroyTexture(texture);
    SDL_DestroyRenderer(renderer);
    if (gpu != nullptr && window != nullptr) SDL_ReleaseWindowFromGPUDevice(device, window);
    SDL_DestroyWindow(window);
}

bool Window::Open(const char* title, int width, int height, bool fullscreen) {
    SDL_WindowFlags flags = SDL_WINDOW_RESIZABLE;
    if (gpu != nullptr) flags |= SDL_WINDOW_HIGH_PIXEL_DENSITY;
    if (fullscreen && !WantsBorderless()) flags |= SDL_WINDOW_FULLSCREEN;
    window = SDL_CreateWindow(title, width, height, flags);
    if (window == nullptr || !StartPresenting()) {
        std::fprintf(stderr, "SDL window: %s\n", SDL_GetError());
        return false;
    }
    if (fullscreen && WantsBorderless()) CoverDisplay();
    return true;
}

// The loop keeps the game's time, so that presenting must not wait for the screen where it needn't.
bool Window::StartPresenting() {
    if (gpu == nullptr) {
        renderer = SDL_CreateRenderer(window, nullptr);
        return renderer != nullptr && (SDL_SetRenderVSync(renderer, 0) || true);
    }
    if (!SDL_ClaimWindowForGPUDevice(device, window)) return false;
    SDL_GPUPresentMode mode = SDL_GPU_PRESENTMODE_VSYNC;
    for (const auto wish : {SDL_GPU_PRESENTMODE_MAILBOX, SDL_GPU_PRESENTMODE_IMMEDIATE}) {
        if (SDL_WindowSupportsGPUPresentMode(device, window, wish)) mode = wish;
    }
    SDL_SetGPUSwapchainParameters(device, window, SDL_GPU_SWAPCHAINCOMPOSITION_SDR, mode);
    int width = 0, height = 0;
    SDL_GetWindowSizeInPixels(window, &width, &height);
    gpu->SizeFor(width, height);
    return true;
}

bool Window::FillsScreen() const {
    return covering || (SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN) != 0;
}

void Window::SetFullscreen(bool on) {
    if (covering) Uncover();
    if (on && WantsBorderless()) {
        SDL_SetWindowFullscreen(window, false);
        SDL_SyncWindow(window);
        CoverDisplay();
    } else {
        SDL_SetWindowFullscreen(window, on);
    }
}

void Window::FollowSettings() {
    if (FillsScreen() && covering != WantsBorderless()) SetFullscreen(true);
}

void Window::CoverDisplay() {
    before.maximized = (SDL_GetWindowFlags(window) & SDL_WINDOW_MAXIMIZED) != 0;
    if (before.maximized) {
        SDL_RestoreWindow(window);
        SDL_SyncWindow(window);
    }
    SDL_GetWindowPosition(window, &before.x, &before.y);
    SDL_GetWindowSize(window, &before.width, &before.height);
    covering = true;
    SDL_SetWindowBordered(window, false);
    SDL_Rect bounds;
    if (SDL_GetDisplayBounds(SDL_GetDisplayForWindow(window), &bounds)) {
        SDL_SetWindowPosition(window, bounds.x, bounds.y);
        SDL_SetWindowSize(window, bounds.w, bounds.h);
    } else {
        std::fprintf(stderr, "borderless window: %s\n", SDL_GetError());
    }
    SDL_SyncWindow(window);
}

void Window::Uncover() {
    covering = false;
    SDL_SetWindowBordered(window, true);
    SDL_SetWindowSize(window, before.width, before.height);
    SDL_SetWindowPosition(window, before.x, before.y);
    if (before.maximized) SDL_MaximizeWindow(window);
    SDL_SyncWindow(window);
}

void Window::SetAspect(float aspect) {
    if (FillsScreen() || (SDL_GetWindowFlags(window) & SDL_WINDOW_MAXIMIZED) != 0) return;
    int width = 0, height = 0;
    SDL_GetWindowSize(window, &width, &height);
    SDL_SetWindowSize(window, static_cast<int>(height * aspect + 0.5f), height);
}

void Window::SetPicture(const uint32_t* pixels, uint32_t width, uint32_t height) {
    if (gpu != nullptr) {
        gpu->SetOverlay(pixels, width, height);
        return;
    }
    if (texture == nullptr || width != textureWidth || height != textureHeight) {
        SDL_DestroyTexture(texture);
        texture = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_XBGR8888, SDL_TEXTUREACCESS_STREAMING,
                                    static_cast<int>(width), static_cast<int>(height));
        textureWidth = width;
        textureHeight = height;
    }
    SDL_UpdateTexture(texture, nullptr, pixels, static_cast<int>(width * sizeof *pixels));
}

void Window::ClearPicture() {
    if (gpu != nullptr) gpu->overlayOn = false;
}

void Window::Show() {
    if (gpu != nullptr) {
        gpu->integerScale = trevask::FeatureValue("display_scaling");
        gpu->fitMode = trevask::FeatureValue("display_shape");
        gpu->Present(window);
        return;
    }
    SDL_SetRenderDrawColor(renderer, 0, 0, 0, SDL_ALPHA_OPAQUE);
    SDL_RenderClear(renderer);
    if (texture != nullptr) {
        constexpr int kSmooth = 2;
        const bool smooth = trevask::FeatureValue("display_scaling") == kSmooth;
        SDL_SetTextureScaleMode(texture, smooth ? SDL_SCALEMODE_LINEAR : SDL_SCALEMODE_NEAREST);
        const auto area = Area(textureWidth, textureHeight);
        const SDL_FRect target = {area.x, area.y, area.w, area.h};
        SDL_RenderTexture(renderer, texture, nullptr, &target);
    }
    SDL_RenderPresent(renderer);
}

trevask::video::PictureRect Window::Area(uint32_t pictureWidth, uint32_t pictureHeight) const {
    int width = 0, height = 0;
    SDL_GetWindowSizeInPixels(window, &width, &height);
    if (gpu != nullptr) return gpu->Fit(width, height);
    return trevask::video::FitPicture(width, height, static_cast<float>(pictureWidth),
                                      static_cast<float>(pictureHeight), kPictureAspect,
                                      trevask::FeatureValue("display_scaling"),
                                      trevask::FeatureValue("display_shape"));
}

void Window::ToPicture(float& x, float& y, uint32_t pictureWidth, uint32_t pictureHeight) const {
    const float density = SDL_GetWindowPixelDensity(window);
    const auto area = Area(pictureWidth, pictureHeight);
    const float scale = density > 0 ? density : 1;
    x = (x * scale - area.x) * static_cast<float>(pictureWidth) / area.w;
    y = (y * scale - area.y) * static_cast<float>(pictureHeight) / area.h;
}

}  // namespace port
