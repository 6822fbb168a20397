#include "launcher/library/place_card.h"

#include <algorithm>
#include <functional>
#include <string>

#include "common/translation.h"
#include "launcher/library/game_list.h"
#include "launcher/ui/buttons.h"
#include "launcher/ui/card.h"
#include "launcher/ui/text.h"

namespace launcher {
namespace {

using ostrel::i18n::TrFormat;
using ui::Kind;

void DrawCard(const std::string& text, size_t place, size_t count, float width,
              const std::function<void(int place)>& move) {
    ui::gap(36);
    ui::section_header("YOUR GAMES");
    ui::Card card(width);
    card.row({.title = "Its place in the list", .text = text, .width = 230}, [&] {
        const int at = static_cast<int>(place);
        if (ui::button("Move up", Kind::Secondary, 110, place > 0)) move(at - 1);
        ImGui::SameLine(0, ui::px(10));
        if (ui::button("Move down", Kind::Secondary, 110, place + 1 < count)) move(at + 1);
    });
}

}  // namespace

void game_place_card(GameList& list, size_t game, float width) {
    const std::vector<Games> units = list.units();
    const auto unit = std::ranges::find_if(
        units, [&](const Games& members) { return std::ranges::count(members, game) > 0; });
    if (unit == units.end()) return;
    const std::string& series = list.target(game).series;
    const size_t place = static_cast<size_t>(
        series.empty() ? unit - units.begin() : std::ranges::find(*unit, game) - unit->begin());
    const size_t count = series.empty() ? units.size() : unit->size();
    if (count < 2) return;
    const std::string at = std::to_string(place + 1), all = std::to_string(count);
    DrawCard(series.empty()
                 ? TrFormat("{} of {} in the sidebar. Its row there can be dragged up or down too.",
                            {at, all})
                 : TrFormat("{} of {} in {}. Its row there can be dragged up or down among them "
                            "too.",
                            {at, all, series}),
             place, count, width, [&](int to) { list.move_game(game, to); });
}

void series_place_card(GameList& list, size_t game, float width) {
    const size_t count = list.units().size(), place = list.series_unit(game);
    if (count < 2 || place >= count) return;
    DrawCard(TrFormat("{} of {} in the sidebar, its games with it. Its row there can be dragged up "
                      "or down too.",
                      {std::to_string(place + 1), std::to_string(count)}),
             place, count, width, [&](int to) { list.move_unit(place, to); });
}

}  // namespace launcher
