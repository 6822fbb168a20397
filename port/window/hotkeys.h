// The keys and gamepad buttons that have a use of their own, beside the game's pads: for the menu,
// the window, screenshots, states, the reset point, speed and pause.
#pragma once

#include <functional>
#include <string>
#include <utility>

struct SDL_KeyboardEvent;

namespace port {

class GameInput;
class GameNote;
class Port;
class Window;

class Hotkeys {
  public:
    Hotkeys(Port& game, Window& gameWindow, const GameInput& playerInput, GameNote& gameNote,
            std::function<void()> menuToggle);

    void TakeKey(const SDL_KeyboardEvent& key);
    void TakeButton(int button);
    // Once a pass: what the player has bound to such a use himself.
    void TakeCommands();

    // Whether the game, paused, shall go on by a frame.
    bool TakeStep() { return std::exchange(step, false); }
    // While the game is paused or has another speed.
    std::string Reminder() const;

  private:
    void TakeGameKey(const SDL_KeyboardEvent& key);
    void SaveState();
    void LoadState();
    void ChangeSlot(int by);
    void UseResetPoint(bool set);
    void ChangeSpeed(int steps);

    Port& port;
    Window& window;
    const GameInput& input;
    GameNote& note;
    const std::function<void()> toggleMenu;
    bool chordBefore = false;
    bool step = false;
};

}  // namespace port
