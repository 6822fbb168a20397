// Which page stands at which place. With a library that changes all the time, as files are checked,
// groups opened and games moved; a page that is shown is therefore known by its game.
#include <algorithm>

#include "launcher/app/app.h"
#include "launcher/library/library.h"

using launcher::GameRow, launcher::PageKind;

int App::fixed_pages() const {
    const auto ofGames = std::ranges::find(pages, PageKind::Title, &launcher::Page::kind);
    return static_cast<int>(ofGames - pages.begin());
}

int App::page_count() const {
    const size_t rows = library != nullptr ? library->rows.all().size() : 0;
    return fixed_pages() + static_cast<int>(rows);
}

const GameRow* App::row_at(int place) const {
    if (place < fixed_pages() || place >= page_count()) return nullptr;
    return &library->rows.all()[static_cast<size_t>(place - fixed_pages())];
}

launcher::Page& App::page(int place) const {
    if (const GameRow* const row = row_at(place)) {
        place = place_of(row->header ? PageKind::Series : PageKind::Title);
    }
    return *pages[static_cast<size_t>(place)];
}

int App::place_of(PageKind kind) const {
    const auto page = std::ranges::find(pages, kind, &launcher::Page::kind);
    return page == pages.end() ? 0 : static_cast<int>(page - pages.begin());
}

size_t App::game_shown() const {
    const GameRow* const row = row_at(page_index);
    return row != nullptr ? row->game : 0;
}

void App::open_details(size_t game) {
    library->rows.open_to(game);
    const auto place = library->rows.place_of({.game = game});
    page_index = fixed_pages() + static_cast<int>(place.value_or(0));
    navigation.page_top = true;
}

void App::keep_page(const std::function<void()>& change) {
    const GameRow* const row = row_at(page_index);
    if (row == nullptr) return change();
    const GameRow shown = *row;
    change();
    const auto place = library->rows.place_of(shown);
    page_index = place ? fixed_pages() + static_cast<int>(*place) : 0;
}

void App::set_page(const std::string& name) {
    if (library == nullptr) return;
    constexpr std::pair<std::string_view, PageKind> kNamed[] = {
        {"multi", PageKind::Multi}, {"tools", PageKind::Tools}, {"online", PageKind::Online}};
    for (const auto& [known, kind] : kNamed) {
        if (name == known && place_of(kind) != 0) page_index = place_of(kind);
    }
    const auto game =
        std::ranges::find_if(slots, [&](const auto& slot) { return slot->target.id == name; });
    if (game != slots.end() && (*game)->has_program()) {
        open_details(static_cast<size_t>(game - slots.begin()));
    }
}
