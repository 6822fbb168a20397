// The game's picture in the window: in a window of its shape, through the shader that the player
// chose, and handed over whenever it has changed.
#pragma once

#include <cstdint>
#include <vector>

#include "runtime/video/gpu/picture_fit.h"

namespace port {

class GameNote;
class Port;
class Window;

class GamePicture {
  public:
    GamePicture(Port& game, Window& gameWindow, GameNote& gameNote);

    bool OpenWindow();
    // Once a pass. False when the window was lost over it.
    bool FollowGpu();
    bool FollowShader();
    void Update();
    // The window has shown something else since.
    void Covered() { handedOver = 0; }
    // Where it stands, in the window's pixels.
    trevask::video::PictureRect Area() const;

  private:
    Port& port;
    Window& window;
    GameNote& note;
    int shader;
    float aspect = 0;
    // Drawn in software. Both say which one the window has.
    uint64_t handedOver = 0, hud = 0;
    std::vector<uint32_t> pixels;
    uint32_t width = 320, height = 224;
};

}  // namespace port
