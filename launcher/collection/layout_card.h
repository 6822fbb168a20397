// Whose keys and buttons are shown and changed: every game's, or those of one that has its own.
#pragma once

#include "launcher/collection/game_controls.h"

namespace ui {
class Card;
}

namespace launcher {

class LayoutCard {
  public:
    LayoutCard(App& app, GameControls& controls) : app(app), controls(controls) {}

    // GameControls::kEveryGame at first.
    size_t game() const { return chosen; }
    // False for a game without a layout of its own: there is nothing of it to show.
    bool has_layout() const;

    // With one game there is nothing to choose. True when the player changed something.
    bool draw(float width);

  private:
    bool draw_switch(ui::Card& card);

    App& app;
    GameControls& controls;
    size_t chosen = GameControls::kEveryGame;
};

}  // namespace launcher
