#include "launcher/library/tiles.h"

#include <fstream>
#include <gtest/gtest.h>

#include "common/text.h"
#include "launcher/core/run_logs.h"
#include "tests/support/sample_games.h"
#include "tests/support/temporary_folder.h"

namespace launcher {
namespace {

using namespace std::chrono_literals;

class TilesTest : public testing::Test {
  protected:
    void Set(const std::string& key, const char* value) { ini.set("games", key, value); }
    std::string Found(const TileFilter& filter = {}) {
        list.follow();
        list.load_order();
        Tiles fresh(list, ini, sample.collection);
        std::vector<std::string> tiles;
        for (const size_t game : fresh.found(filter)) {
            const size_t choice = fresh.fold_versions() ? fresh.choice(game) : game;
            const std::string& id = sample.games[game].id;
            tiles.push_back(choice == game ? id : id + "=" + sample.games[choice].id);
        }
        return ostrel::Join(tiles, " ");
    }
    std::vector<const Target*> Games() const {
        std::vector<const Target*> games;
        for (const Target& game : sample.games) games.push_back(&game);
        return games;
    }
    std::vector<GameList::State> States() const {
        std::vector<GameList::State> states;
        for (const Target& game : sample.games) {
            states.push_back({.has_program = game.program_name != "missing", .has_file = true});
        }
        return states;
    }
    void Played(size_t game, std::chrono::hours ago) {
        const auto log = run_log(sample.games[game].folder);
        std::filesystem::create_directories(log.parent_path());
        std::ofstream(log) << "played";
        std::filesystem::last_write_time(log, std::filesystem::file_time_type::clock::now() - ago);
    }

    enum { kHarbor, kKites, kHarbor2, kExport, kTurbo };
    support::TemporaryFolder folder;
    support::SampleGames sample{folder.path};
    ostrel::Ini ini{folder / "launcher.ini"};
    std::vector<GameList::State> states = States();
    GameList list{Games(), ini, [this](size_t game) { return states[game]; }};
};

TEST_F(TilesTest, VersionsShareATileOrHaveTheirOwn) {
    EXPECT_EQ(Found(), "harbor harbor2 kites");
    Set("version.harbor", "harbor-turbo");
    EXPECT_EQ(Found(), "harbor=harbor-turbo harbor2 kites");
    Set("version.harbor", "kites");
    EXPECT_EQ(Found(), "harbor harbor2 kites");
    Set("versions_as_tiles", "yes");
    EXPECT_EQ(Found(), "harbor harbor2 kites");
    Set("versions_as_tiles", "1");
    EXPECT_EQ(Found(), "harbor harbor-export harbor-turbo harbor2 kites");
}

TEST_F(TilesTest, AVersionStandsForAGameThatIsHidden) {
    Set("installed_only", "1");
    states[kHarbor].has_file = false;
    EXPECT_EQ(Found(), "kites harbor=harbor-export harbor2");
    Set("version.harbor", "harbor");
    EXPECT_EQ(Found(), "kites harbor=harbor-export harbor2");
    Set("versions_as_tiles", "1");
    EXPECT_EQ(Found(), "kites harbor2");
}

TEST_F(TilesTest, FiltersAndSearches) {
    Set("favorites", "kites");
    EXPECT_EQ(Found({.search = "HARBOR 2"}), "harbor2");
    EXPECT_EQ(Found({.search = "reef"}), "harbor=harbor-turbo") << "by its author";
    EXPECT_EQ(Found({.search = "orchard"}), "");
    EXPECT_EQ(Found({.series = "Harbor"}), "harbor harbor2");
    EXPECT_EQ(Found({.series = kOtherSeries}), "kites");
    EXPECT_EQ(Found({.favorites = true}), "kites");
    EXPECT_EQ(Found({.has_mods = true}), "harbor");
    Set("versions_as_tiles", "1");
    EXPECT_EQ(Found({.has_mods = true}), "harbor harbor-turbo");
}

TEST_F(TilesTest, WhatThePlayerChoosesHoldsUntilTheNextSearch) {
    Tiles tiles(list, ini, sample.collection);
    const auto choice = [&](const char* search) {
        tiles.found({.search = search});
        return tiles.choice(kHarbor);
    };
    EXPECT_EQ(choice("reef"), kTurbo);
    tiles.choose(kExport);
    EXPECT_EQ(choice("reef"), kExport);
    EXPECT_EQ(choice("turbo"), kTurbo);
    EXPECT_EQ(choice(""), kExport);
}

TEST_F(TilesTest, SortsByNameAndByTheLastRun) {
    const std::string plain = "harbor harbor2 kites";
    Set("library_sort", "name");
    EXPECT_EQ(Found(), plain);
    Set("library_sort_down", "1");
    EXPECT_EQ(Found(), "kites harbor2 harbor");
    Set("library_sort", "played");
    EXPECT_EQ(Found(), plain) << "none was";
    Played(kHarbor2, 3h);
    Played(kTurbo, 2h);
    EXPECT_EQ(Found(), "harbor harbor2 kites");
    Set("library_sort_down", "0");
    EXPECT_EQ(Found(), "harbor2 harbor kites");
    Set("library_sort_down", "");
    Played(kHarbor2, 1h);
    EXPECT_EQ(Found(), "harbor2 harbor kites");
}

}  // namespace
}  // namespace launcher
