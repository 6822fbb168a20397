// Which page stands at which place.
#include <algorithm>

#include "launcher/app/app.h"
#include "launcher/app/lineup.h"

using launcher::GameRow, launcher::PageKind;

int App::fixed_pages() const {
    const auto ofGames = std::ranges::find(pages, PageKind::Title, &launcher::Page::kind);
    return static_cast<int>(ofGames - pages.begin());
}

int App::page_count() const { return fixed_pages() + static_cast<int>(lineup->game_rows().size()); }

const GameRow* App::row_at(int place) const {
    if (place < fixed_pages() || place >= page_count()) return nullptr;
    return &lineup->game_rows()[static_cast<size_t>(place - fixed_pages())];
}

launcher::Page& App::page(int place) const {
    if (const GameRow* const row = row_at(place); row != nullptr) {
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

void App::set_page(const std::string& name) { lineup->open_page(name); }
