// Setting a controller up: its directions and buttons are asked for one by one, and what the player
// presses for them makes its layout. Events go in, a line for SDL comes out.
#pragma once

#include <SDL3/SDL_events.h>
#include <SDL3/SDL_joystick.h>
#include <array>
#include <string>
#include <utility>
#include <vector>

namespace launcher {

struct PadButton {
    const char* name;  // in a layout
    const char* label;
};
inline constexpr PadButton kPadButtons[] = {
    {"dpup", "Up"},
    {"dpdown", "Down"},
    {"dpleft", "Left"},
    {"dpright", "Right"},
    {"a", "South button (A, Cross)"},
    {"b", "East button (B, Circle)"},
    {"x", "West button (X, Square)"},
    {"y", "North button (Y, Triangle)"},
    {"leftshoulder", "Left shoulder (L1)"},
    {"rightshoulder", "Right shoulder (R1)"},
    {"lefttrigger", "Left trigger (L2)"},
    {"righttrigger", "Right trigger (R2)"},
    {"back", "Select (Back)"},
    {"start", "Start"},
    {"leftstick", "Left stick click (L3)"},
    {"rightstick", "Right stick click (R3)"},
    {"guide", "Guide (Home)"},
};
inline constexpr int kPadSteps = std::size(kPadButtons);

struct PadStep {
    int button;  // in kPadButtons
    std::string label;
};
// The directions, the buttons that the game has names for, in its order, and the rest.
std::vector<PadStep> pad_setup_steps(
    const std::vector<std::pair<const char*, const char*>>& named = {});

struct CapturedInput {
    enum class Kind { None, Button, Hat, Axis };

    Kind kind = Kind::None;
    int index = 0;
    int value = 0;       // Of a hat its direction's bit, of an axis the sign of its half.
    bool whole = false;  // An axis that rests at its one end and goes to the other.

    // Whether the player's hand does the same for both.
    bool same(const CapturedInput& other) const {
        return kind == other.kind && index == other.index && value == other.value;
    }
};
std::string pad_binding_text(const CapturedInput& input);

class PadCapture {
  public:
    PadCapture() = default;
    // What rests now counts as not pressed.
    PadCapture(SDL_Joystick* joystick, std::vector<PadStep> steps);

    SDL_JoystickID joystick() const { return id; }
    // From 0; kPadSteps once all were asked for.
    int step() const { return current; }
    bool finished() const { return current >= kPadSteps; }
    const std::string& asking() const;
    void skip() { current += !finished(); }

    // True when the event is the joystick's, and nobody else's then.
    bool take(const SDL_Event& event);

    bool empty() const;
    // For SDL. It begins with the joystick's model and its name.
    std::string mapping(const std::string& model, const std::string& name,
                        const std::string& platform) const;

  private:
    void take_axis(int axis, int value);
    void record(const CapturedInput& input);
    void release(CapturedInput::Kind kind, int index);
    int rest_of(int axis) const;
    // Whether any button is on one of the first so many axes or hats.
    bool uses(CapturedInput::Kind kind, int count) const;

    SDL_JoystickID id = 0;
    std::vector<int> rest;  // Of each axis.
    bool has_hat = false;
    std::vector<PadStep> steps;
    int current = 0;
    CapturedInput held;  // Still pressed since the last step.
    std::array<CapturedInput, kPadSteps> inputs;
};

}  // namespace launcher
