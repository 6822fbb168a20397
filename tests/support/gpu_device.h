// The device that all tests of one program draw with.
#pragma once

#include <SDL3/SDL.h>

#include "runtime/video/gpu/gpu.h"

namespace trevask::test {

// Null where there is none; tests skip then. Without a display SDL draws off the screen.
inline SDL_GPUDevice* TestDevice() {
    static SDL_GPUDevice* const device = [] {
        SDL_SetHintWithPriority(SDL_HINT_VIDEO_DRIVER, "offscreen", SDL_HINT_DEFAULT);
        return SDL_Init(SDL_INIT_VIDEO) ? video::CreateDevice(true) : nullptr;
    }();
    return device;
}

}  // namespace trevask::test
