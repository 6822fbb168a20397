#include "launcher/library/filter_drawer.h"

#include <algorithm>
#include <string>

#include "launcher/app/app.h"
#include "launcher/core/change_settings.h"
#include "launcher/library/chips.h"
#include "launcher/library/library.h"
#include "launcher/pages/update_card.h"
#include "launcher/ui/fields.h"
#include "launcher/ui/theme.h"

namespace launcher {
namespace {

using ui::px;

struct Choice {
    const char* key;  // In the settings.
    const char* label;
};
constexpr Choice kSorts[] = {{"", "Series"}, {"name", "Name"}, {"played", "Last played"}};
constexpr Choice kPictures[] = {{"", "Last screen"}, {"title", "Title screen"}, {"cover", "Cover"}};
constexpr Choice kSizes[] = {{"", "Small"}, {"medium", "Medium"}, {"large", "Large"}};

}  // namespace

bool FilterDrawer::active() const {
    return !filter.search.empty() || !filter.series.empty() || filter.has_mods ||
           filter.favorites || !library.list.hardware_chosen().empty();
}

void FilterDrawer::draw(float width) {
    ChipRows rows(width);
    const Updater::Status status = app.news.updater.status();
    if (Updater::has_service() &&
        rows.drawer("##update-drawer", "Update", update_open, update_news(status))) {
        update_open = !update_open;
    }
    if (rows.drawer("##filter-drawer", "Filter & Sort", filter_open, !filter_open && active())) {
        filter_open = !filter_open;
    }
    rows.next_row(38);
    if (update_open) {
        const ImVec2 corner = rows.place();
        ImGui::SetCursorScreenPos(corner);
        update_card(status, app.ini, std::min(px(720), width), false, app.news.actions(app));
        rows.next_row((ImGui::GetCursorScreenPos().y - corner.y) / ui::scale() - 14);
    }
    if (filter_open) {
        draw_filter(rows, width);
        rows.next_row(48);
    }
    ImGui::SetCursorScreenPos(rows.place());
}

void FilterDrawer::draw_filter(ChipRows& rows, float width) {
    const float searchWidth = std::min(0.45f * width, px(300));
    // Higher than the chips beside it.
    ImGui::SetCursorScreenPos(rows.place() - ImVec2(0, px(3)));
    ui::search_box("##library-search", search, "Search games", searchWidth / ui::scale());
    filter.search = search.data();
    rows.skip(searchWidth + px(12));
    draw_switches(rows);
    draw_hardware(rows);
    draw_series(rows);
    draw_sort(rows);
    draw_pictures(rows);
    draw_sizes(rows);
}

void FilterDrawer::draw_switches(ChipRows& rows) {
    GameList& list = library.list;
    const Tiles& tiles = library.tiles;
    if (!list.titled().empty() &&
        rows.chip("##mine", "Only installed games", list.installed_only())) {
        list.set_installed_only(!list.installed_only());
    }
    if ((filter.favorites || !app.ini.get("games", "favorites").empty()) &&
        rows.chip("##favorites", "Favorites", filter.favorites)) {
        filter.favorites = !filter.favorites;
    }
    bool mods = false, versions = false;
    for (size_t i = 0; i < list.size(); ++i) {
        if (list.mod_base(i) == GameList::kNone || !list.state(i).has_program) continue;
        versions = true;
        mods |= !list.target(i).is_version;
    }
    filter.has_mods &= mods;
    if (mods && rows.chip("##mods", "Has mods", filter.has_mods)) {
        filter.has_mods = !filter.has_mods;
    }
    const bool fold = tiles.fold_versions();
    if (versions && rows.chip("##tiles", "Versions as tiles", !fold)) {
        change_setting(app.ini, "games", "versions_as_tiles", fold ? "1" : "");
    }
    if (rows.chip("##reset", "Reset filters", false)) reset();
}

void FilterDrawer::reset() {
    search = {};
    filter = {};
    library.list.set_installed_only(false);
    library.list.choose_hardware("");
}

void FilterDrawer::draw_hardware(ChipRows& rows) {
    GameList& list = library.list;
    const std::vector<std::string> boards = list.hardwares();
    if (boards.empty()) return;
    rows.section("HARDWARE");
    if (rows.chip("##all", "All", list.hardware_chosen().empty())) list.choose_hardware("");
    for (size_t i = 0; i < boards.size(); ++i) {
        ImGui::PushID(static_cast<int>(i));
        if (rows.chip("##board", boards[i].c_str(), boards[i] == list.hardware_chosen())) {
            list.choose_hardware(boards[i]);
        }
        ImGui::PopID();
    }
}

void FilterDrawer::draw_series(ChipRows& rows) {
    const std::vector<std::string> series = library.tiles.series();
    const bool several = series.size() > 1;
    const bool listed = std::ranges::count(series, filter.series) > 0;
    if (!listed && !(several && filter.series == kOtherSeries)) filter.series.clear();
    if (!several) return;
    rows.section("SERIES");
    if (rows.chip("##all-series", "All", filter.series.empty())) filter.series.clear();
    for (size_t i = 0; i < series.size(); ++i) {
        ImGui::PushID(static_cast<int>(i));
        if (rows.chip("##series", series[i].c_str(), filter.series == series[i])) {
            filter.series = series[i];
        }
        ImGui::PopID();
    }
    if (rows.chip("##other-series", "Other", filter.series == kOtherSeries)) {
        filter.series = kOtherSeries;
    }
}

void FilterDrawer::draw_sort(ChipRows& rows) {
    const Tiles& tiles = library.tiles;
    const std::string current = tiles.sort();
    const bool down = tiles.descending();
    rows.section("SORT");
    for (const Choice& choice : kSorts) {
        const bool selected = current == choice.key;
        const bool directed = selected && !current.empty();
        const Arrow arrow = !directed ? Arrow::None : down ? Arrow::Down : Arrow::Up;
        ImGui::PushID(choice.key);
        if (rows.chip("##sort", choice.label, selected, arrow)) {
            // What was played last comes first.
            const bool turned = selected ? !down : choice.key == std::string("played");
            change_settings(app.ini, [&](ostrel::Ini& fresh) {
                fresh.set("games", "library_sort", choice.key);
                fresh.set("games", "library_sort_down", turned ? "1" : "0");
            });
        }
        ImGui::PopID();
    }
}

void FilterDrawer::draw_pictures(ChipRows& rows) {
    const bool titles = !library.collection.title_picture.empty();
    std::string current = library.tiles.pictures();
    if (current == "title" && !titles) current.clear();
    rows.section("PICTURES");
    for (const Choice& choice : kPictures) {
        if (choice.key == std::string("title") && !titles) continue;
        ImGui::PushID(choice.key);
        if (rows.chip("##pictures", choice.label, current == choice.key) && current != choice.key) {
            change_setting(app.ini, "games", "pictures", choice.key);
            library.pictures.look_again();
        }
        ImGui::PopID();
    }
}

void FilterDrawer::draw_sizes(ChipRows& rows) {
    const std::string current = app.ini.get("games", "card_size");
    rows.section("CARD SIZE");
    for (const Choice& choice : kSizes) {
        ImGui::PushID(choice.key);
        if (rows.chip("##card-size", choice.label, current == choice.key)) {
            change_setting(app.ini, "games", "card_size", choice.key);
        }
        ImGui::PopID();
    }
}

}  // namespace launcher
