#include "launcher/core/settings_writer.h"

#include <gtest/gtest.h>

#include "common/files.h"
#include "launcher/core/change_settings.h"
#include "tests/support/temporary_folder.h"

namespace {

using ostrel::Ini;

TEST(SettingsWriter, GivesNewValuesAtOnceAndFilesAllOfThemInTheirOrder) {
    const support::TemporaryFolder folder;
    launcher::SettingsWriter writer(40);
    std::vector<Ini> games;
    for (int i = 0; i < 40; ++i) games.emplace_back(folder / std::to_string(i) / "settings.ini");
    for (const char* const value : {"1", "2", "3"}) {
        for (Ini& game : games) {
            writer.change(game, [&](Ini& fresh) {
                const std::string before = fresh.get("features", "last");
                fresh.set("features", "before", before);
                fresh.set("features", "last", value);
            });
        }
        // The first is also that of a game that runs.
        Ini(games[0].path).change([&](Ini& fresh) { fresh.set("game", value, "saved"); });
    }
    for (const Ini& game : games) {
        EXPECT_EQ("2", game.get("features", "before"));
        EXPECT_EQ("3", game.get("features", "last"));
    }
    writer.finish();
    for (Ini& game : games) {
        const bool first = &game == games.data();
        ASSERT_TRUE(game.load());
        EXPECT_EQ("2", game.get("features", "before"));
        EXPECT_EQ("3", game.get("features", "last"));
        EXPECT_EQ(first ? 3u : 0u, game.entries("game").size());
    }
}

// Such as a key's new binding, which is written at once.
TEST(SettingsWriter, ALaterChangeOfAnotherKindDoesNotRepeatWhatIsWritten) {
    const support::TemporaryFolder folder;
    launcher::SettingsWriter writer(1);
    Ini game(folder / "settings.ini");
    writer.change(game, [](Ini& fresh) { fresh.set("features", "preset", "enhanced"); });
    writer.finish();
    Ini(game.path).change([](Ini& fresh) { fresh.set("features", "preset", "pure"); });
    EXPECT_TRUE(launcher::change_setting(game, "keys", "a", "Z"));
    EXPECT_EQ("pure", game.get("features", "preset"));
}

// As on a full disk.
TEST(SettingsWriter, KeepsWhatCannotBeWrittenUntilItCan) {
    const support::TemporaryFolder folder;
    const std::filesystem::path obstacle = folder / "game";
    ASSERT_TRUE(ostrel::ReplaceFile(obstacle, "no folder"));
    Ini game(obstacle / "settings.ini");
    testing::internal::CaptureStderr();
    launcher::SettingsWriter writer(1);
    for (const char* const key : {"first", "second"}) {
        writer.change(game, [&](Ini& fresh) { fresh.set("features", key, "1"); });
        writer.finish();
    }
    EXPECT_NE("", testing::internal::GetCapturedStderr());
    writer.load(game);
    EXPECT_EQ(2u, game.entries("features").size());

    std::filesystem::remove(obstacle);
    writer.finish();
    ASSERT_TRUE(game.load());
    EXPECT_EQ(2u, game.entries("features").size());
}

}  // namespace
