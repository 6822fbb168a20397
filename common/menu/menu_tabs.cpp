// The menu with tabs: a quick row above, the strip of tabs, and the rows of the tab shown.
#include <algorithm>

#include "common/menu/menu_model.h"
#include "common/menu/wrapped.h"

namespace ostrel {

void Menu::FillQuickRow() {
    quick = {{RowKind::Back}};
    for (const MenuItem& item : config.quickItems) {
        if (ItemOffered(item)) quick.push_back({item.kind, items.size()});
        items.push_back(item);
    }
    quick.push_back({RowKind::Resume});
    quickRow = std::clamp<int>(quickRow, 0, quick.size() - 1);
}

void Menu::FillTabs() {
    FillQuickRow();
    shownTabs.clear();
    for (size_t i = 0; i < config.tabs.size(); ++i) {
        if (TabShown(config.tabs[i])) shownTabs.push_back(static_cast<int>(i));
    }
    tabRows.resize(config.tabs.size());
    if (shownTabs.empty()) {
        page.clear();
        confirming = false;
        return;
    }
    tab = std::clamp<int>(tab, 0, shownTabs.size() - 1);
    DropMissingPage();
    if (page.empty()) {
        FillTab(config.tabs[shownTabs[tab]]);
    } else {
        AppendPage(page);
    }
}

void Menu::FillTab(const MenuTab& shown) {
    const auto pageShown = [this](const std::string& name) { return TabPageShown(name); };
    const bool severalPages = std::ranges::count_if(shown.pages, pageShown) > 1;
    for (const std::string& name : shown.pages) {
        if (!pageShown(name)) continue;
        const size_t first = rows.size();
        AppendPage(name);
        if (severalPages && rows.size() > first) rows[first].heading = name;
    }
    const size_t first = rows.size();
    for (const MenuItem& item : shown.items) AppendItem(item);
    if (first > 0 && rows.size() > first) rows[first].gap = true;
}

void Menu::ShowTab(int position) {
    if (shownTabs.empty()) return;
    if (page.empty() && !confirming) tabRows[shownTabs[tab]] = row;
    tab = Wrapped(position, static_cast<int>(shownTabs.size()));
    page.clear();
    rowStack.clear();
    confirming = false;
    choosingSlot = false;
    row = tabRows[shownTabs[tab]];
    firstRow = 0;
    Fill();
}

bool Menu::InTab(std::string_view name) const {
    return std::ranges::any_of(config.tabs, [name](const MenuTab& other) {
        return std::ranges::find(other.pages, name) != other.pages.end();
    });
}

bool Menu::TabShown(const MenuTab& wanted) const {
    return std::ranges::any_of(wanted.pages,
                               [this](const auto& name) { return TabPageShown(name); }) ||
           std::ranges::any_of(wanted.items,
                               [this](const auto& item) { return ItemOffered(item); });
}

bool Menu::TabPageShown(std::string_view name) const {
    if (HoldsEntries(name)) return true;
    return std::ranges::any_of(config.pages, [&](const MenuPage& other) {
        if (other.name != name)
            return other.parent == name && !InTab(other.name) && Exists(other.name);
        return std::ranges::any_of(other.extras, [this](MenuItemKind extra) {
            return extra != MenuItemKind::ResetPage && ItemOffered({extra});
        });
    });
}

}  // namespace ostrel
