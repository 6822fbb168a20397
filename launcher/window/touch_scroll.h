// A finger drags the page under it, which glides on when the finger lifts.
#pragma once

#include <SDL3/SDL_events.h>
#include <imgui.h>
#include <optional>

struct ImGuiWindow;

namespace launcher {

class TouchScroll {
  public:
    explicit TouchScroll(SDL_Window* window) : window(window) {}

    // True when the event is used up.
    bool event(const SDL_Event& event);
    // Once a frame.
    void glide();

  private:
    ImVec2 place_of(const SDL_TouchFingerEvent& touch) const;
    void begin(const SDL_TouchFingerEvent& touch);
    void move(float y);
    void scroll(float distance);

    SDL_Window* window;
    SDL_FingerID finger = 0;
    bool touching = false;
    bool dragging = false;  // Until the page stands still again.
    float startY = 0, lastY = 0;
    // Since the last frame. A screen may report a finger more often than the window draws.
    std::optional<float> distance;
    float speed = 0;  // A frame.
    ImGuiWindow* target = nullptr;
};

}  // namespace launcher
