#include <SDL3/SDL_rect.h>
#include <vector>

#include "port/window/screen/presenter.h"
#include "port/window/screen/shading.h"
#include "runtime/video/gpu/gpu.h"

namespace port {
namespace {

class ShadedPresenter : public Presenter {
  public:
    ShadedPresenter(SDL_Window* shownIn, trevask::video::Gpu* drawing, Shading& open)
        : Presenter(shownIn, drawing), shading(open) {
        if (gpu != nullptr) gpu->nativeOutput = true;
    }
    ~ShadedPresenter() override {
        if (gpu != nullptr) gpu->nativeOutput = false;
    }

    void SetPicture(const uint32_t* pixels, uint32_t newWidth, uint32_t newHeight,
                    bool game) override {
        picture.assign(pixels, pixels + size_t{newWidth} * newHeight);
        width = newWidth;
        height = newHeight;
        ofGame = game;
        drawnByGpu = false;
    }
    void ClearPicture() override { drawnByGpu = gpu != nullptr; }

    void SetLayer(const uint32_t* pixels, uint32_t layerWidth, uint32_t layerHeight) override {
        shading.SetOverlay(pixels, static_cast<int>(layerWidth), static_cast<int>(layerHeight));
    }

    void Show() override {
        if (drawnByGpu) {
            if (!gpu->ReadShown(picture)) return;
            width = gpu->OutputWidth();
            height = gpu->OutputHeight();
            ofGame = true;
        }
        if (picture.empty()) return;
        const auto area = Area(width, height);
        shading.Show(picture.data(), static_cast<int>(width), static_cast<int>(height),
                     {area.x, area.y, area.w, area.h}, ofGame);
    }

    void WaitForScreen(bool wait) override { shading.SetSwapInterval(wait); }

  private:
    Shading& shading;
    std::vector<uint32_t> picture;
    uint32_t width = 0, height = 0;
    bool ofGame = false, drawnByGpu = false;
};

}  // namespace

std::unique_ptr<Presenter> PresentShaded(SDL_Window* window, trevask::video::Gpu* gpu,
                                         Shading& shading) {
    return std::make_unique<ShadedPresenter>(window, gpu, shading);
}

}  // namespace port
