// Hosting a match of a game, and joining one by its code or address.
#pragma once

#include <array>
#include <cstddef>
#include <string>

#include "launcher/core/description.h"
#include "launcher/online/online_settings.h"

class App;

namespace ui {
class Card;
}

namespace launcher {

// Whether a game has all that this card needs.
bool plays_online(const Description& description);

class MatchCard {
  public:
    explicit MatchCard(App& app);

    void draw(size_t game, float width);

  private:
    void draw_delay(const Online& online, ui::Card& card);
    void draw_name(ui::Card& card);
    void draw_join(size_t game, ui::Card& card);

    App& app;
    // What the fields hold.
    std::array<char, kLongestOnlineName + 1> name = {};
    std::array<char, kLongestOnlineAddress + 1> address = {};
    const std::string own_addresses;
};

}  // namespace launcher
