#include "launcher/library/library.h"

#include <utility>

#include "common/translation.h"
#include "launcher/app/app.h"
#include "launcher/library/cover_files.h"

namespace launcher {
namespace {

std::vector<const Target*> TargetsOf(const App& app) {
    std::vector<const Target*> targets;
    for (const auto& slot : app.slots) targets.push_back(&slot->target);
    return targets;
}

GameList::State StateOf(const Slot& slot) {
    const bool checking = slot.disc.checking();
    return {.has_program = slot.has_program(),
            .has_file = !slot.disc.path().empty(),
            .checking = checking,
            .refused = !checking && !slot.disc.playable()};
}

PictureSources SourcesOf(const Library& library, const ostrel::Ini& ini, size_t game) {
    const Target& target = library.list.target(game);
    PictureSources sources = {.folder = target.folder,
                              .wanted = library.tiles.pictures(),
                              .title_picture = library.collection.title_picture,
                              .covers = covers_folder(),
                              .own = {target.id, cover_choice(ini, target.id)},
                              .base = {}};
    if (const size_t base = library.list.mod_base(game); base != GameList::kNone) {
        const std::string& id = library.list.target(base).id;
        sources.base = {id, cover_choice(ini, id)};
    }
    return sources;
}

}  // namespace

Library::Library(App& app, const Collection& collection)
    : collection(collection),
      list(TargetsOf(app), app.ini, [&app](size_t game) { return StateOf(*app.slots[game]); }),
      tiles(list, app.ini, collection),
      pictures(SDL_GetRenderer(app.window),
               [this, &app](size_t game) { return SourcesOf(*this, app.ini, game); }),
      app(app) {}

void Library::look_in(const std::filesystem::path& folder) {
    GameSearch::Wanted wanted;
    for (size_t i = 0; i < app.slots.size(); ++i) {
        if (app.slots[i]->disc.path().empty()) wanted.emplace_back(i, &app.slots[i]->description());
    }
    search.start(folder, std::move(wanted));
}

void Library::follow() {
    if (GameSearch::Found found; search.take(found)) {
        for (const auto& [game, file] : found) app.use_game_file(game, file);
        search_result =
            found.empty()
                ? ostrel::i18n::Tr("No other game was found there.")
                : ostrel::i18n::TrFormat(found.size() == 1 ? "Found {} game." : "Found {} games.",
                                         {std::to_string(found.size())});
    }
    list.follow();
}

}  // namespace launcher
