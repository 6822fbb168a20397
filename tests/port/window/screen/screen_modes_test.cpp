#include "port/window/screen/screen_modes.h"

#include <gtest/gtest.h>

namespace ostrel::sdl {
namespace {

TEST(ScreenModes, TheScreenThatASettingMeans) {
    constexpr int kAuto = -1;
    const std::vector<DisplayLines> desk = {{5, 1080}, {6, 480}, {7, 240}, {8, 480}};
    const std::vector<DisplayLines> twins = {{5, 1080}, {6, 480}, {7, 480}};
    const std::vector<DisplayLines> modern = {{5, 1080}, {6, 960}, {7, 0}};
    struct Case {
        int setting;
        const std::vector<DisplayLines>& displays;
        SDL_DisplayID chosen;
    };
    for (const Case& c :
         {Case{kAuto, desk, 7}, Case{kAuto, twins, 6}, Case{kAuto, modern, 5}, Case{kAuto, {}, 5},
          Case{0, desk, 5}, Case{1, desk, 6}, Case{3, desk, 8}, Case{3, twins, 5}}) {
        EXPECT_EQ(ChooseDisplay(c.setting, c.displays, 5), c.chosen) << c.setting;
    }
}

SDL_DisplayMode Mode(int width, int height, float rate, float density = 1) {
    SDL_DisplayMode mode = {};
    mode.w = width;
    mode.h = height;
    mode.refresh_rate = rate;
    mode.pixel_density = density;
    return mode;
}

TEST(ScreenModes, TheModeThatSuitsBest) {
    using enum ModeKind;
    const ArcadeBoard board = {352, 240, 59.826}, low = {352, 224, 59.826};
    struct Case {
        ModeKind kind;
        ArcadeBoard board;
        std::vector<SDL_DisplayMode> modes;
        int chosen;
    };
    const Case cases[] = {
        {SuperResolution, board, {Mode(2560, 240, 60), Mode(2560, 240, 59.94f)}, 1},
        {SuperResolution, board, {Mode(1920, 240, 59.83f), Mode(2560, 240, 59.83f)}, 1},
        {SuperResolution, board, {Mode(2560, 240, 59.83f), Mode(3840, 240, 59.9f)}, 0},
        {SuperResolution, board, {Mode(2560, 480, 60), Mode(1280, 240, 60)}, -1},
        {SuperResolution, board, {Mode(2560, 240, 50), Mode(1920, 1080, 60)}, -1},
        {SuperResolution, board, {Mode(1280, 120, 60, 2)}, 0},
        {SuperResolution, low, {Mode(2560, 240, 59.83f), Mode(2560, 224, 61)}, 1},
        {SuperResolution, low, {Mode(2560, 224, 61), Mode(2560, 240, 59.83f)}, 0},
        {SuperResolution, low, {Mode(1920, 240, 60)}, 0},
        {Exact, board, {Mode(320, 240, 60), Mode(352, 240, 60), Mode(352, 240, 59.8f)}, 2},
    };
    for (size_t i = 0; i < std::size(cases); ++i) {
        std::vector<const SDL_DisplayMode*> modes;
        for (const SDL_DisplayMode& mode : cases[i].modes) modes.push_back(&mode);
        EXPECT_EQ(ScoreModes(modes, cases[i].kind, cases[i].board), cases[i].chosen)
            << "case " << i;
    }
}

}  // namespace
}  // namespace ostrel::sdl
