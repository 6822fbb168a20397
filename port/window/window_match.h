// An online match in the window: waiting for the other player, its frames, and its end.
#pragma once

#include <cstdint>
#include <string>

namespace port {

class FramePace;
class Online;
class Port;
class Window;

class WindowMatch {
  public:
    WindowMatch(Port& game, Online& match, Window& gameWindow, FramePace& framePace);

    // Whether the other player isn't there yet.
    bool Waits() const;
    // One step of it. True when the window's picture says so, or else the match begins or has
    // failed.
    bool Wait();
    // Whether a frame was played. Without the other side's word there is nothing new to show.
    bool PlayFrame();

  private:
    void DrawWaiting();
    uint16_t Pad() const;
    void UpdateTitle();
    void End(const std::string& reason, bool fault);

    Port& port;
    Online& online;
    Window& window;
    FramePace& pace;
};

}  // namespace port
