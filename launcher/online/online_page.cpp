#include "launcher/online/online_page.h"

#include <SDL3/SDL_timer.h>
#include <SDL3/SDL_video.h>
#include <algorithm>
#include <utility>

#include "common/local_addresses.h"
#include "common/text.h"
#include "common/translation.h"
#include "launcher/app/app.h"
#include "launcher/core/change_settings.h"
#include "launcher/core/chime.h"
#include "launcher/online/online_cards.h"
#include "launcher/online/request.h"
#include "launcher/pages/launcher_cards.h"
#include "launcher/ui/buttons.h"
#include "launcher/ui/dropdown.h"
#include "launcher/ui/fields.h"
#include "launcher/ui/text.h"

namespace launcher {
namespace {

using ostrel::i18n::Tr, ostrel::i18n::TrFormat;
using ui::Font, ui::Kind, ui::px;

constexpr size_t kGame = 0;

WaitingRoom::Links LinksOf(App& app, const std::string& url) {
    return {
        .now = SDL_GetTicks,
        .check_in =
            [url](const RoomCheckIn& own) {
                return begin_request([url, own] { return room_check_in(url, own); });
            },
        .accept =
            [url](const std::string& secret, const std::string& from) {
                return begin_request(
                    [url, secret, from] { return room_accept(url, secret, from); });
            },
        .leave = [url](const std::string& secret) { room_leave(url, secret); },
        .decline = [url](const std::string& secret,
                         const std::string& code) { room_decline(url, secret, code); },
        .can_play = [&app] { return can_play(app); },
        .play = [&app](const std::vector<std::string>& arguments) { app.play(kGame, arguments); },
        .chime = play_chime};
}

std::string OwnAddresses() {
    std::vector<std::string> addresses;
    for (const auto& [address, label] : local_addresses()) {
        addresses.push_back(label.empty() ? address : address + " (" + label + ")");
    }
    return ostrel::Join(addresses, ", ");
}

}  // namespace

OnlinePage::OnlinePage(App& app)
    : app(app),
      online(app.description.online_options),
      own_addresses(OwnAddresses()),
      room(app.ini, online, app.slots[kGame]->target.title, LinksOf(app, online.room_url)),
      matches(SDL_GetTicks, [url = online.lobby_url] {
          return begin_request([url] { return fetch_lobby(url); });
      }) {
    online_name(app.ini).copy(name.data(), kLongestOnlineName);
    online_address(app.ini).copy(address.data(), kLongestOnlineAddress);
}

bool OnlinePage::focused() const {
    return (SDL_GetWindowFlags(app.window) & SDL_WINDOW_INPUT_FOCUS) != 0;
}

void OnlinePage::follow(bool shown) {
    constexpr Uint64 kAway = 600'000;  // ms
    here = shown;
    // Whoever plays isn't away.
    if (app.last_input == 0 || app.any_running()) app.last_input = SDL_GetTicks();
    const Slot& slot = *app.slots[kGame];
    room.follow({.shown = shown && !app.any_running(),
                 .focused = focused(),
                 .away = SDL_GetTicks() - app.last_input > kAway,
                 .has_game = slot.disc.playable() && slot.has_program()});
    if (shown && !online.lobby_url.empty()) matches.follow(online_refresh(app.ini), focused());
}

void OnlinePage::minimized() {
    if (here) follow(true);
}

bool OnlinePage::busy() const {
    return here && ((room.looking() && room.asking()) || (matches.looking() && matches.asking()));
}

void OnlinePage::draw(float width) {
    const ui::Palette& look = ui::palette();
    ui::text("Online", Font::Semibold, 28, look.text);
    if (online.about != nullptr) {
        ui::gap(8);
        ui::text(online.about, Font::Regular, 15, look.muted, std::min(px(620), width));
    }
    ui::gap(26);
    draw_community(width);
    draw_match(width);
    bool refresh = false;
    if (!online.room_url.empty()) {
        ui::gap(24);
        challenge_card(room, width);
        invitations_card(app, room, width);
        refresh |= room_card(app, room, country, width);
    }
    if (!online.lobby_url.empty() && online.list_option != nullptr) {
        ui::gap(24);
        refresh |= lobby_card(app, matches, width);
    }
    if (!refresh) return;
    room.refresh();
    matches.refresh();
}

void OnlinePage::draw_community(float width) const {
    const Description& description = app.description;
    if (description.community_link == nullptr) return;
    community_card(app, width,
                   {description.community_link, description.community_title,
                    description.community_text, description.community_button},
                   true);
    ui::gap(24);
}

void OnlinePage::draw_match(float width) {
    std::string reached = own_addresses.empty() ? Tr("this machine's address") : own_addresses;
    if (online.udp_port != 0) {
        reached += TrFormat(" (UDP port {})", {std::to_string(online.udp_port)});
    }
    ui::Card card(width);
    card.row({.title = "Host a match",
              .text = TrFormat("Waits for the other player. The game shows a code to give them; on "
                               "this network they can also join at {}.",
                               {reached}),
              .width = 130},
             [&] {
                 if (ui::button("Host", Kind::Secondary, 130, can_play(app))) {
                     app.play(kGame, host_arguments(app.ini, online));
                 }
             });
    if (online.delay_option != nullptr) draw_delay(card);
    if (!online.lobby_url.empty() && online.list_option != nullptr &&
        online.name_option != nullptr) {
        draw_name(card);
    }
    draw_join(card);
}

void OnlinePage::draw_delay(ui::Card& card) {
    constexpr int kMost = 8;
    std::vector<std::string> choices;
    for (int frames = 0; frames <= kMost; ++frames) {
        choices.push_back(frames == 1 ? "1 frame"
                                      : TrFormat("{} frames", {std::to_string(frames)}));
    }
    const int usual = std::clamp(online.default_delay, 0, kMost);
    int chosen = delay_chosen(app.ini, online);
    card.row({.title = "Input delay",
              .text = TrFormat(
                  "Frames each player's controls wait in the matches you host; the other player "
                  "gets the same. Fewer feel quicker but leave more to guess on a slow connection, "
                  "which shows as corrections. {} unless you choose.",
                  {std::to_string(usual)}),
              .width = 190},
             [&] {
                 if (!ui::dropdown("##online_delay", choices, chosen, 190)) return;
                 change_setting(app.ini, "online", "delay", std::to_string(chosen));
             });
}

void OnlinePage::draw_name(ui::Card& card) {
    card.row({.title = "Your name",
              .text = "With a name, the matches you host are listed in the lobby under it until "
                      "someone joins. Without one, only those you give the code to can join.",
              .width = 190},
             [&] {
                 if (!ui::text_field("##online_name", name, "Your name", 190)) return;
                 change_setting(app.ini, "online", "name", name.data());
             });
}

void OnlinePage::draw_join(ui::Card& card) {
    card.row({.title = "Join a match",
              .text = "The code the host's game shows, or the host's address.",
              .width = 330},
             [&] {
                 if (ui::text_field("##online_address", address, "Code or address", 190)) {
                     change_setting(app.ini, "online", "address", address.data());
                 }
                 ImGui::SameLine(0, px(10));
                 const std::string code(ostrel::Trim(address.data()));
                 if (ui::button("Join", Kind::Secondary, 130, !code.empty() && can_play(app))) {
                     app.play(kGame, join_arguments(app.ini, online, code));
                 }
             });
}

}  // namespace launcher
