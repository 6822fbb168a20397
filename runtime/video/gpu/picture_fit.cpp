#include "runtime/video/gpu/picture_fit.h"

#include <algorithm>
#include <cmath>

namespace trevask::video {
namespace {

struct Size {
    float w, h;
};

// The largest whole multiple of the lines that fits; no size when none does.
Size WholeMultiple(float windowWidth, float windowHeight, float lines, float ratio,
                   bool stretched) {
    const float step = lines < 2 ? 1 : lines;
    for (float n = std::floor(windowHeight / step); n >= 1; --n) {
        const float height = step * n;
        if (stretched) return {windowWidth, height};
        const float width = std::round(ratio * height);
        if (width <= windowWidth) return {width, height};
    }
    return {0, 0};
}

}  // namespace

PictureRect FitPicture(int windowWidth, int windowHeight, float pictureWidth, float pictureHeight,
                       float aspect, int integer, int mode) {
    const float width = windowWidth, height = windowHeight;
    const float lines = pictureHeight > kMostFieldLines ? pictureHeight / 2 : pictureHeight;
    if (mode == kFitLines) {
        if (lines < height && height < 2 * lines) {
            return {0, std::floor((height - lines) / 2), width, lines};
        }
        return {0, 0, width, height};
    }
    float ratio = aspect;
    if (mode == kFitPixels && pictureHeight > 0) ratio = pictureWidth / pictureHeight;
    if (mode == kFitStretched && height > 0) ratio = width / height;
    if (!(ratio > 0)) return {0, 0, width, height};

    Size size = {0, 0};
    if (integer == 1) size = WholeMultiple(width, height, lines, ratio, mode == kFitStretched);
    if (size.h == 0) {
        size.w = std::min(std::round(ratio * height), width);
        size.h = mode == kFitStretched ? height : std::min(std::round(size.w / ratio), height);
    }
    return {std::floor((width - size.w) / 2), std::floor((height - size.h) / 2), size.w, size.h};
}

}  // namespace trevask::video
