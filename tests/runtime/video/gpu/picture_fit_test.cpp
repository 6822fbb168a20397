#include "runtime/video/gpu/picture_fit.h"

#include <gtest/gtest.h>

namespace trevask::video {
namespace {

TEST(PictureFit, PlacesThePictureInTheWindow) {
    struct Case {
        const char* what;
        int windowWidth, windowHeight;
        float width, height;
        int integer, mode;
        PictureRect expected;
    };
    const Case cases[] = {
        {"wide window", 1920, 1080, 352, 224, 0, kFitAspect, {240, 0, 1440, 1080}},
        {"tall window", 800, 1000, 352, 224, 0, kFitAspect, {0, 200, 800, 600}},
        {"multiple of the lines", 1000, 700, 320, 224, 1, kFitAspect, {52, 14, 896, 672}},
        {"a smaller one for the width", 800, 700, 320, 224, 1, kFitAspect, {101, 126, 597, 448}},
        {"of an interlaced picture's field",
         1000,
         700,
         704,
         448,
         1,
         kFitAspect,
         {52, 14, 896, 672}},
        {"no multiple fits", 280, 210, 320, 224, 1, kFitAspect, {0, 0, 280, 210}},
        {"square pixels", 1000, 560, 320, 224, 0, kFitPixels, {100, 0, 800, 560}},
        {"tall pixels", 100, 54, 320, 448, 0, kFitPixels, {30, 0, 39, 54}},
        {"stretched", 1000, 700, 320, 224, 0, kFitStretched, {0, 0, 1000, 700}},
        {"stretched by a multiple", 1000, 700, 320, 224, 1, kFitStretched, {0, 14, 1000, 672}},
        {"line for line", 2560, 300, 704, 448, 0, kFitLines, {0, 38, 2560, 224}},
        {"lines that fill the window", 2560, 448, 704, 448, 0, kFitLines, {0, 0, 2560, 448}},
        {"no window", 0, 0, 320, 224, 1, kFitStretched, {0, 0, 0, 0}},
    };
    for (const Case& c : cases) {
        const PictureRect rect = FitPicture(c.windowWidth, c.windowHeight, c.width, c.height,
                                            4.0f / 3.0f, c.integer, c.mode);
        EXPECT_EQ(rect.x, c.expected.x) << c.what;
        EXPECT_EQ(rect.y, c.expected.y) << c.what;
        EXPECT_EQ(rect.w, c.expected.w) << c.what;
        EXPECT_EQ(rect.h, c.expected.h) << c.what;
    }
}

}  // namespace
}  // namespace trevask::video
