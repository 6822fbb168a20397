#include "port/window/screen/arcade_screen.h"

#include <SDL3/SDL.h>
#include <gtest/gtest.h>

namespace ostrel::sdl {
namespace {

TEST(ArcadeScreenTest, AModeIsOnlyLookedForWhenThePictureStays) {
    setenv("SDL_VIDEO_DRIVER", "dummy", 1);
    ASSERT_TRUE(SDL_Init(SDL_INIT_VIDEO));
    SDL_Window* const window = SDL_CreateWindow("", 64, 64, 0);
    const ArcadeBoard usual = {352, 240, 59.826}, other = {320, 240, 59.765};
    ArcadeScreen screen(usual);
    // What it says while it is shown a picture for some frames.
    const auto follow = [&](const ArcadeBoard& board, uint64_t from, int frames) {
        testing::internal::CaptureStderr();
        for (int i = 0; i < frames; ++i) screen.Follow(window, board, from + i);
        return testing::internal::GetCapturedStderr();
    };
    EXPECT_EQ(follow(other, 0, 300), "") << "while the game starts";
    EXPECT_EQ(follow(usual, 300, 10), "");
    EXPECT_EQ(follow(other, 310, 30), "") << "not for half a second";
    EXPECT_EQ(follow(usual, 340, 10), "");
    EXPECT_EQ(
        follow(other, 350, 100),
        "crt: the CRT's mode for 59.765 Hz from frame 380 (not on the CRT's mode: none made)\n");
    EXPECT_FALSE(screen.OnArcade(window));
    EXPECT_FALSE(screen.Paced(window));
    SDL_DestroyWindow(window);
}

}  // namespace
}  // namespace ostrel::sdl
