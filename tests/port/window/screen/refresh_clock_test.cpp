// The display link is one of our own, which calls back from a thread as the system's does.
#include "port/window/screen/refresh_clock.h"

#include <SDL3/SDL.h>
#include <cstring>
#include <gtest/gtest.h>
#include <thread>

namespace ostrel::sdl {
namespace {

// Of a very slow screen, so that the computer may pause between two looks at its clocks.
constexpr uint64_t kPeriod = 500'000'000;
constexpr int kRefreshes = 40;
constexpr uint64_t kStill = 100;  // Periods without any after the first.

struct Link {
    DisplayLinkFunctions::Callback callback;
    void* context;
    uint64_t first;  // The first refresh; later ones follow at once.
    int stopped = 0;
    std::thread thread;

    void Refresh(uint64_t time) const {
        char stamp[64] = {};
        std::memcpy(stamp + 16, &time, sizeof time);
        callback(nullptr, nullptr, stamp, 0, nullptr, context);
    }
} g_link;

constexpr DisplayLinkFunctions kFunctions = {
    .create =
        [](uint32_t display, void** link) {
            *link = &g_link;
            return display == 7 ? 0 : 1;
        },
    .setCallback =
        [](void*, DisplayLinkFunctions::Callback callback, void* context) {
            g_link.callback = callback;
            g_link.context = context;
            return 0;
        },
    .start =
        [](void*) {
            g_link.thread = std::thread([] {
                g_link.callback(nullptr, nullptr, nullptr, 0, nullptr, g_link.context);
                g_link.Refresh(0);
                g_link.Refresh(g_link.first);
                for (uint64_t i = 1; i < kRefreshes; ++i) {
                    if (i != 20) g_link.Refresh(g_link.first + (kStill + i) * kPeriod);
                }
                g_link.Refresh(g_link.first);  // Late, so it says nothing new.
            });
            return 0;
        },
    .stop =
        [](void*) {
            ++g_link.stopped;
            return 0;
        },
    .release = [](void*) {},
    .displaysAt =
        [](DisplayLinkFunctions::Point, uint32_t, uint32_t* displays, uint32_t* count) {
            *displays = 7;
            *count = 1;
            return 0;
        },
    .mainDisplay = [] { return 1u; },
    .hostTime = [] { return SDL_GetTicksNS() / 2; },
    .timebase =
        [](DisplayLinkFunctions::Timebase* timebase) {
            *timebase = {2, 1};
            return 0;
        },
};

TEST(RefreshClockTest, FollowsWhatTheSystemAnnounces) {
    setenv("SDL_VIDEO_DRIVER", "dummy", 1);
    setenv("OSTREL_SCREEN_LEAD_MS", "20", 1);
    ASSERT_TRUE(SDL_Init(SDL_INIT_VIDEO));
    SDL_Window* const window = SDL_CreateWindow("", 64, 64, 0);
    const uint64_t second = 1'000'000'000, first = SDL_GetTicksNS() + second;
    g_link.first = first / 2;  // Its clock ticks every two nanoseconds.

    RefreshClock clock(&kFunctions);
    EXPECT_EQ(clock.Last().seen, 0);
    clock.Start(window);
    g_link.thread.join();
    const Refreshes last = clock.Last();
    EXPECT_EQ(last.seen, kRefreshes - 1);
    EXPECT_NEAR(last.period, 2 * kPeriod, 50e6) << "those left out don't count";
    const double expected =
        static_cast<double>(first + 2 * (kStill + kRefreshes - 1) * kPeriod) - 12e6;
    EXPECT_NEAR(static_cast<double>(last.last), expected, 200e6) << "with the longest lead";

    clock.Stop();
    EXPECT_EQ(g_link.stopped, 1);
    EXPECT_EQ(clock.Last().seen, 0);
    g_link.Refresh(g_link.first);  // The system's thread may be late.
    SDL_DestroyWindow(window);
}

TEST(RefreshClockTest, IsStillWhereTheSystemHasNoDisplayLink) {
    RefreshClock clock(nullptr);
    clock.Start(nullptr);
    EXPECT_EQ(clock.Last().seen, 0);
}

}  // namespace
}  // namespace ostrel::sdl
