// The device that all tests of one program draw with.
#pragma once

#include <SDL3/SDL.h>

#include "runtime/video/gpu/gpu.h"

// Asked for by the leak sanitizer: what the software driver never frees isn't ours.
extern "C" __attribute__((used)) inline const char* __lsan_default_suppressions() {
    return "leak:libvulkan_lvp.so";
}

namespace trevask::test {

// Null where there is none; tests skip then. SDL draws off the screen unless told otherwise.
inline SDL_GPUDevice* TestDevice() {
    static SDL_GPUDevice* const device = [] {
        SDL_SetHintWithPriority(SDL_HINT_VIDEO_DRIVER, "offscreen", SDL_HINT_DEFAULT);
        return SDL_Init(SDL_INIT_VIDEO) ? video::CreateDevice(true) : nullptr;
    }();
    return device;
}

}  // namespace trevask::test
