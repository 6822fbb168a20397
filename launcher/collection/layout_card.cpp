#include "launcher/collection/layout_card.h"

#include <algorithm>
#include <string>
#include <vector>

#include "common/translation.h"
#include "launcher/app/app.h"
#include "launcher/library/library.h"
#include "launcher/ui/buttons.h"
#include "launcher/ui/card.h"
#include "launcher/ui/dropdown.h"
#include "launcher/ui/text.h"

namespace launcher {

bool LayoutCard::has_layout() const {
    return chosen == GameControls::kEveryGame || controls.own_layout(chosen);
}

bool LayoutCard::draw(float width) {
    if (app.library == nullptr) return false;
    const GameList& list = app.library->list;
    Games games = {GameControls::kEveryGame};
    std::vector<std::string> labels = {"Every game"};
    for (const size_t game : list.order()) {
        if (!list.shown(game) || !controls.can_own_layout(game)) continue;
        const std::string& title = list.target(game).title;
        games.push_back(game);
        labels.push_back(
            controls.own_layout(game) ? ostrel::i18n::TrFormat("{}  (its own)", {title}) : title);
    }
    const auto found = std::ranges::find(games, chosen);
    int place = found == games.end() ? 0 : static_cast<int>(found - games.begin());
    bool changed = found == games.end();
    chosen = games[static_cast<size_t>(place)];
    if (games.size() == 1) return changed;
    {
        ui::Card card(width);
        card.row(
            {.title = "Layout for",
             .text = "Every game has the same keys and buttons, unless it is given a layout of "
                     "its own.",
             .width = 280},
            [&] { changed |= ui::dropdown("##layout-for", labels, place, 280); });
        chosen = games[static_cast<size_t>(place)];
        if (chosen != GameControls::kEveryGame) changed |= draw_switch(card);
    }
    ui::gap(10);
    return changed;
}

bool LayoutCard::draw_switch(ui::Card& card) {
    const bool own = controls.own_layout(chosen);
    bool pressed = false;
    card.row({.title = "Its own layout",
              .text = own ? "This game has keys and buttons of its own, with its own names for its "
                            "buttons. Off: every game's again."
                          : "Off: this game has every game's layout (Every game, above). On: keys "
                            "and buttons of its own, starting as every game's are.",
              .width = 42,
              .height = 24},
             [&] { pressed = ui::toggle("##own-layout", own); });
    if (pressed) controls.set_own_layout(chosen, !own);
    return pressed;
}

}  // namespace launcher
