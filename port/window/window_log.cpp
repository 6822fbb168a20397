#include "port/window/window_log.h"

#include <SDL3/SDL_timer.h>
#include <algorithm>
#include <cinttypes>
#include <cstdio>
#include <utility>

#include "common/debug_switch.h"
#include "common/text.h"
#include "port/core/port.h"

namespace port {

WindowLog::WindowLog()
    : logsState(trevask::DebugSwitch("TREVASK_WINDOW_LOG")),
      logsSpeed(trevask::DebugSwitch("TREVASK_SPEED_LOG")) {}

void WindowLog::Start() { start = lastShown = lastReport = SDL_GetTicksNS(); }

void WindowLog::Pass(const Port& port, const std::string& note) {
    ++pass;
    if (!logsState) return;
    const ostrel::Menu& menu = port.menu.overlay;
    const char* const doing = menu.open ? "menu" : port.stopped ? "stopped" : "running";
    TellState(port.frameCounter, ostrel::Format("%s speed %s slot %d note \"%s\"", doing,
                                                port.menu.Rate().label, menu.slot, note.c_str()));
}

void WindowLog::TellState(uint64_t frame, std::string state) {
    constexpr uint64_t kFramesBetween = 60;
    const bool due = frame % kFramesBetween == 0 && frame != lastStateFrame;
    if (state == lastState && !due) return;
    const double time = static_cast<double>(SDL_GetTicksNS() - start) / 1e6;
    std::fprintf(stderr, "window: pass %" PRIu64 " frame %" PRIu64 " at %.0f ms: %s\n", pass, frame,
                 time, state.c_str());
    lastState = std::move(state);
    lastStateFrame = frame;
}

void WindowLog::Shown(uint64_t frame, uint64_t framePeriod) {
    if (!logsSpeed) return;
    constexpr uint64_t kBetweenReports = 10'000'000'000;
    const uint64_t now = SDL_GetTicksNS();
    longestPass = std::max(longestPass, now - std::exchange(lastShown, now));
    if (now - lastReport < kBetweenReports) return;
    const double seconds = static_cast<double>(now - lastReport) / 1e9;
    const double speed = static_cast<double>(frame - reportedFrame) / seconds;
    std::fprintf(stderr,
                 "speed: %.1f frames a second (%.0f%% of the Saturn's), longest pass %.1f ms\n",
                 speed, static_cast<double>(framePeriod) * speed / 1e7,
                 static_cast<double>(longestPass) / 1e6);
    lastReport = now;
    reportedFrame = frame;
    longestPass = 0;
}

}  // namespace port
