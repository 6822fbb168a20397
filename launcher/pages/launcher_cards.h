// Cards of the Game page that are the launcher's own, whatever the game.
#pragma once

#include <cstddef>
#include <string>

class App;

namespace ui {
class Card;
}

namespace launcher {

// What the game's description finds worth telling, if anything.
void notice_card(App& app, size_t slot, float width);
// The features of the board that the game ran on, where its description names their page.
void board_card(App& app, size_t slot, float width);
void language_card(App& app, float width);

// Where players meet; in English.
struct Community {
    std::string link, title, text, button;
};
void community_card(const App& app, float width, const Community& community,
                    bool highlighted = false);

// How the launcher opens, and the buttons that end the computer's day.
class StartupCard {
  public:
    explicit StartupCard(App& app) : app(app) {}
    void draw(float width);

  private:
    void draw_sign_in(ui::Card& card);
    void draw_game(ui::Card& card);
    void draw_power(ui::Card& card);

    App& app;
    std::string message;  // Why the computer won't open the launcher as the player wants.
};

}  // namespace launcher
