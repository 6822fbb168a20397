// The drawing steps that the GPU is set up for.
#pragma once

#include "runtime/video/gpu/gpu_objects.h"

namespace trevask::video {

// The uniform block of sprite.vert.
struct SpriteTarget {
    float width, height;  // In pixels of the frame buffer.
    uint32_t scale;
    uint32_t vdp1Snapshot;
};

struct GpuPipelines {
    // False, with a message, when one that drawing can't do without is missing.
    bool Make(SDL_GPUDevice* device);
    // For a layer over a window whose texture has this format.
    void MakeWindowLayer(SDL_GPUDevice* device, SDL_GPUTextureFormat format);

    // Quads into a frame buffer that is enlarged, and into one of the machine's own size.
    GpuPipeline surfaces, lines;
    GpuPipeline compose;
    GpuPipeline hud;
    GpuPipeline windowLayer;
    SDL_GPUTextureFormat windowFormat = SDL_GPU_TEXTUREFORMAT_INVALID;

  private:
    GpuShader screenVertex, copyFragment;
};

}  // namespace trevask::video
