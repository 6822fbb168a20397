// When the window's next pass is due: by the game's frame rate, or by a CRT that refreshes at it.
#pragma once

#include <cstdint>

namespace port {

class CrtOutput;
class Port;

class FramePace {
  public:
    FramePace(const Port& game, CrtOutput& output);

    // Once a pass: the game may change its rate at any time.
    void FollowGame();
    uint64_t Period() const { return period; }  // Nanoseconds.

    // After a frame that was shown.
    void WaitForNextFrame();
    // In place of a frame, which then comes no earlier than the one after it would have.
    void SkipFrame();
    // In a pass that has nothing to do with the game's frames.
    void Rest();
    // From now on, whatever was due.
    void Restart();

  private:
    const Port& port;
    CrtOutput& crt;
    uint64_t period;
    uint64_t next = 0;
};

}  // namespace port
