#include "runtime/video/gpu/gpu_objects.h"

#include <SDL3/SDL_error.h>
#include <cstdio>

namespace trevask::video {

bool GpuTexture::Resize(SDL_GPUDevice* device, uint32_t newWidth, uint32_t newHeight) {
    if (Has(newWidth, newHeight)) return true;
    SDL_GPUTextureCreateInfo info = {};
    info.type = SDL_GPU_TEXTURETYPE_2D;
    info.format = kind.format;
    info.usage = kind.usage;
    info.width = width = newWidth;
    info.height = height = newHeight;
    info.layer_count_or_depth = 1;
    info.num_levels = 1;
    texture = {SDL_CreateGPUTexture(device, &info), {device}};
    if (texture) return true;
    std::fprintf(stderr, "video: texture %ux%u: %s\n", newWidth, newHeight, SDL_GetError());
    return false;
}

}  // namespace trevask::video
