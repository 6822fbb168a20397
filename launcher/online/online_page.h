// Everything about playing against somebody elsewhere: hosting and joining a match, the waiting
// room, the open matches.
#pragma once

#include <array>
#include <string>

#include "launcher/app/page.h"
#include "launcher/online/country_row.h"
#include "launcher/online/online_settings.h"
#include "launcher/online/open_matches.h"
#include "launcher/online/waiting_room.h"
#include "launcher/ui/card.h"

class App;

namespace launcher {

class OnlinePage : public Page {
  public:
    explicit OnlinePage(App& app);

    PageKind kind() const override { return PageKind::Online; }
    const char* title() const override { return "Online"; }
    void draw(float width) override;
    void follow(bool shown) override;
    void minimized() override;
    bool busy() const override;

    WaitingRoom& waiting_room() { return room; }

  private:
    void draw_community(float width) const;
    void draw_match(float width);
    void draw_delay(ui::Card& card);
    void draw_name(ui::Card& card);
    void draw_join(ui::Card& card);
    bool focused() const;

    App& app;
    const Online& online;
    bool here = false;  // The page was shown in the last frame.

    // What the fields hold.
    std::array<char, kLongestOnlineName + 1> name = {};
    std::array<char, kLongestOnlineAddress + 1> address = {};
    const std::string own_addresses;

    WaitingRoom room;
    OpenMatches matches;
    CountryRow country;
};

}  // namespace launcher
