// Which key and which gamepad input plays what, for one player after the other. A binding is
// changed by clicking it and pressing what is to be in its place.
#pragma once

#include <SDL3/SDL_events.h>
#include <SDL3/SDL_gamepad.h>
#include <functional>

#include "common/control_bindings.h"
#include "launcher/collection/layout_card.h"

namespace launcher {

class BindingsCard {
  public:
    BindingsCard(App& app, GameControls& controls)
        : app(app), controls(controls), layout(app, controls) {}

    // The player whose bindings are shown, from 0.
    int player() const { return selected; }
    // Whether a binding waits for what is pressed next.
    bool waiting() const { return input >= 0; }
    bool consume(const SDL_Event& event);

    // With the names of the buttons on that type of gamepad.
    void draw(SDL_GamepadType type, float width);

  private:
    const ostrel::BindTable& table() const { return controls.table(layout.game()); }
    void change(const std::function<void(ostrel::Bindings&)>& change);
    void bind_key(int32_t key);
    void bind_pad(ostrel::PadInput pad);
    void take_key(const SDL_KeyboardEvent& key);

    void draw_buttons(float width);
    void draw_captions(ui::Card& card) const;
    void draw_chips(int index, const ostrel::Bindings& bindings, SDL_GamepadType type);

    App& app;
    GameControls& controls;
    LayoutCard layout;
    int selected = 0;
    int input = -1;  // The one that waits, or -1.
    bool for_pad = false;
};

}  // namespace launcher
