#include <SDL3/SDL_gpu.h>
#include <SDL3/SDL_video.h>

#include "port/window/screen/presenter.h"
#include "runtime/video/gpu/gpu.h"

namespace port {
namespace {

class GpuPresenter : public Presenter {
  public:
    GpuPresenter(SDL_Window* shownIn, trevask::video::Gpu& drawing, SDL_GPUDevice* drawingDevice)
        : Presenter(shownIn, &drawing), device(drawingDevice) {
        int width = 0, height = 0;
        SDL_GetWindowSizeInPixels(window, &width, &height);
        gpu->SizeFor(width, height);
        WaitForScreen(false);
    }
    ~GpuPresenter() override { SDL_ReleaseWindowFromGPUDevice(device, window); }

    void SetPicture(const uint32_t* pixels, uint32_t width, uint32_t height, bool) override {
        gpu->SetOverlay(pixels, width, height);
    }
    void ClearPicture() override { gpu->overlayOn = false; }
    void SetLayer(const uint32_t* pixels, uint32_t width, uint32_t height) override {
        gpu->SetWindowLayer(pixels, width, height);
    }
    void Show() override { gpu->Present(window); }

    void WaitForScreen(bool wait) override {
        SDL_GPUPresentMode mode = SDL_GPU_PRESENTMODE_VSYNC;
        for (const auto wish : {SDL_GPU_PRESENTMODE_MAILBOX, SDL_GPU_PRESENTMODE_IMMEDIATE}) {
            if (!wait && SDL_WindowSupportsGPUPresentMode(device, window, wish)) mode = wish;
        }
        SDL_SetGPUSwapchainParameters(device, window, SDL_GPU_SWAPCHAINCOMPOSITION_SDR, mode);
    }

  private:
    SDL_GPUDevice* device;
};

}  // namespace

std::unique_ptr<Presenter> PresentByGpu(SDL_Window* window, trevask::video::Gpu& gpu,
                                        SDL_GPUDevice* device) {
    if (!SDL_ClaimWindowForGPUDevice(device, window)) return nullptr;
    return std::make_unique<GpuPresenter>(window, gpu, device);
}

}  // namespace port
