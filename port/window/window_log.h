// What a run in a window tells of itself, for whoever drives it by a script or measures it:
// TREVASK_WINDOW_LOG, its state whenever that changes, and TREVASK_SPEED_LOG, its speed.
#pragma once

#include <cstdint>
#include <string>

namespace port {

class Port;

class WindowLog {
  public:
    WindowLog();

    // The loop begins.
    void Start();
    // Once a pass, before its events.
    void Pass(const Port& port, const std::string& note);
    // After a pass that showed the game.
    void Shown(uint64_t frame, uint64_t framePeriod);

  private:
    void TellState(uint64_t frame, std::string state);

    bool logsState, logsSpeed;
    uint64_t start = 0;  // Nanoseconds, as all times.
    uint64_t pass = 0;
    std::string lastState;
    uint64_t lastStateFrame = 0;

    uint64_t lastShown = 0, lastReport = 0;
    uint64_t longestPass = 0;
    uint64_t reportedFrame = 0;
};

}  // namespace port
