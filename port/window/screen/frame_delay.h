// The wait before each frame on a screen that sets the pace: as long as lets the frame be done just
// before the refresh that shows it, so that it knows the player's latest buttons.
#pragma once

#include <cstdint>
#include <functional>
#include <utility>

#include "port/window/screen/refresh_clock.h"

namespace ostrel::sdl {

// All times are nanoseconds.
class FrameDelay {
  public:
    FrameDelay(std::function<uint64_t()> now, std::function<void(uint64_t)> sleep)
        : clock(std::move(now)), wait(std::move(sleep)) {}

    // The frame is made and is about to be shown ...
    void WorkDone() { workDone = clock(); }
    // ... and now it has been: waits. Where the refreshes aren't known, `rate` is the screen's own.
    void Shown(const Refreshes& refreshes, double rate, double boardRate);
    // After anything but a frame; what was learnt of the work stays.
    void Restart();

    static constexpr double kLeastMargin = 1.5e6, kMostMargin = 6e6;
    double margin = kLeastMargin;  // Between the work's likely end and the refresh.

  private:
    void WaitForRefresh(const Refreshes& refreshes, uint64_t now);
    void LearnMargin(bool missed);
    void WaitForPeriod(double period, uint64_t now);
    void Log(bool followed, double boardRate);

    std::function<uint64_t()> clock;
    std::function<void(uint64_t)> wait;

    uint64_t lastShown = 0, workDone = 0;  // 0 = none.
    double target = 0;                     // The refresh that the last frame was for.
    double work = 0;                       // The longest of late.
    int calmFrames = 0;

    int earlyFrames = 0;  // More than others, that presenting did not hold up.
    double due = 0;       // The next frame.

    uint64_t logStart = 0;
    int logCount = 0, missed = 0;
    double delays = 0;
};

}  // namespace ostrel::sdl
