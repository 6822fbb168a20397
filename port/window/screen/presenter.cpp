#include "port/window/screen/presenter.h"

#include <SDL3/SDL_video.h>

#include "runtime/video/gpu/gpu.h"

namespace port {

void Presenter::Fit(int newScaling, int newShape) {
    scaling = newScaling;
    shape = newShape;
    if (gpu == nullptr) return;
    gpu->integerScale = scaling;
    gpu->fitMode = shape;
}

trevask::video::PictureRect Presenter::Area(uint32_t pictureWidth, uint32_t pictureHeight) const {
    constexpr float kPictureAspect = 4.0f / 3.0f;
    int width = 0, height = 0;
    SDL_GetWindowSizeInPixels(window, &width, &height);
    // A CRT shows each picture in its own lines, all others stand where the game's does.
    if (gpu != nullptr && shape != trevask::video::kFitLines) return gpu->Fit(width, height);
    return trevask::video::FitPicture(width, height, static_cast<float>(pictureWidth),
                                      static_cast<float>(pictureHeight), kPictureAspect, scaling,
                                      shape);
}

}  // namespace port
