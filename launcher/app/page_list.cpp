#include "launcher/app/page_list.h"

#include <utility>

#include "launcher/app/app.h"
#include "launcher/collection/shared_features_page.h"
#include "launcher/controllers/controllers_page.h"
#include "launcher/library/library.h"
#include "launcher/library/library_page.h"
#include "launcher/library/list_page.h"
#include "launcher/library/multi_page.h"
#include "launcher/library/series_page.h"
#include "launcher/library/title_page.h"
#include "launcher/library/tools_page.h"
#include "launcher/online/online_page.h"
#include "launcher/pages/features_page.h"
#include "launcher/pages/game_page.h"

namespace launcher {
namespace {

// One that the game's description brings along.
class DescribedPage : public Page {
  public:
    explicit DescribedPage(const OwnPage& page) : page(page) {}

    PageKind kind() const override { return PageKind::Own; }
    const char* title() const override { return page.title; }
    void draw(float width) override { page.draw(width); }
    bool busy() const override { return page.busy != nullptr && page.busy(); }

  private:
    const OwnPage& page;
};

}  // namespace

std::vector<std::unique_ptr<Page>> make_pages(App& app) {
    std::vector<std::unique_ptr<Page>> pages;
    const auto addDescribed = [&] {
        for (const OwnPage& page : app.description.pages) {
            pages.push_back(std::make_unique<DescribedPage>(page));
        }
    };
    const bool alone = app.library == nullptr;
    const bool tabs = app.description.layout == Description::Layout::TopBar;
    if (!alone && tabs) pages.push_back(std::make_unique<LibraryPage>(app));
    if (!alone && !tabs) pages.push_back(std::make_unique<ListPage>(app));
    if (alone && !app.description.pages_after) addDescribed();
    if (alone && app.description.takes_file) pages.push_back(std::make_unique<GamePage>(app));
    if (alone ? plays_online(app.description) : app.library->collection.online) {
        pages.push_back(std::make_unique<OnlinePage>(app));
    }
    if (alone && app.description.pages_after) addDescribed();
    if (app.description.settings_title != nullptr) {
        if (alone) {
            pages.push_back(std::make_unique<FeaturesPage>(app));
        } else {
            pages.push_back(std::make_unique<SharedFeaturesPage>(app));
        }
    }
    pages.push_back(std::make_unique<ControllersPage>(app));
    if (app.library != nullptr) {
        if (!app.library->collection.modes.empty()) {
            pages.push_back(std::make_unique<MultiPage>(app));
        }
        if (tabs) pages.push_back(std::make_unique<ToolsPage>(app));
        // These have no tab: they show whichever game the player opens.
        pages.push_back(std::make_unique<TitlePage>(app));
        pages.push_back(std::make_unique<SeriesPage>(app));
    }
    return pages;
}

}  // namespace launcher
