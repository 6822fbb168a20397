// Plays in a window that nobody sees, by the keys of a script.
#include <filesystem>
#include <gtest/gtest.h>

#include "common/files.h"
#include "common/text.h"
#include "tests/support/program_run.h"
#include "tests/support/temporary_folder.h"

namespace {

namespace fs = std::filesystem;

constexpr char kDemoDisc[] = KORVANE_GUEST_DIR "/../demo.iso";

class WindowTest : public testing::Test {
  protected:
    void SetUp() override {
        if (!fs::exists(kDemoDisc)) GTEST_SKIP() << "no cross tools";
    }

    support::ProgramRun Play(const std::string& keys, const std::string& settings = "") {
        return support::RunKorvane(
            std::string("--video software --unthrottled --disc '") + kDemoDisc + "' --settings " +
                (folder / "settings.ini").string() + " --backup " +
                (folder / "backup.bin").string(),
            settings +
                " TREVASK_NO_LIFTS=1 SDL_VIDEODRIVER=dummy SDL_AUDIODRIVER=dummy TREVASK_WINDOW_KEYS='" +
                keys + "'");
    }

    support::TemporaryFolder folder;
};

TEST_F(WindowTest, FramesStandStillInTheMenuAndWhenPaused) {
    // Ten passes are spent in the menu and twenty paused, with one frame's step among them.
    const auto run = Play("10:ESC,20:ESC,30:P,40:F8,50:QUIT");
    EXPECT_EQ(run.status, 0);
    EXPECT_NE(run.errors.find("video: 20 frames"), std::string::npos) << run.errors;
}

TEST_F(WindowTest, KeysReachStatesPicturesAndSettings) {
    const fs::path menuPicture = folder / "menu.png";
    const auto run = Play("5:F5,5:F9,6:F12,10:ESC,12:SHOT=" + menuPicture.string() +
                          ",13:FEATURE=display_scaling=2,15:QUIT");
    EXPECT_EQ(run.status, 0) << run.errors;
    EXPECT_TRUE(fs::exists(folder / "state1.bin"));
    EXPECT_EQ(run.errors.find("state 1:"), std::string::npos) << run.errors;
    EXPECT_TRUE(fs::exists(folder / "screenshots") && !fs::is_empty(folder / "screenshots"));
    EXPECT_TRUE(fs::exists(menuPicture));
    const auto settings = ostrel::ReadTextFile(folder / "settings.ini");
    ASSERT_TRUE(settings);
    EXPECT_NE(settings->find("display_scaling"), std::string::npos);
}

TEST_F(WindowTest, SpeedCountsFramesNotPasses) {
    // Two passes at full speed, then three frames in every two.
    const auto run = Play("3:EQUALS,23:QUIT");
    EXPECT_NE(run.errors.find("video: 32 frames"), std::string::npos) << run.errors;
}

TEST_F(WindowTest, ItsLogTellsWhatAScriptDid) {
    const fs::path game = folder / "game.png", menu = folder / "menu.png";
    const auto run = Play("15:P,16:O,17:P,18:MINUS,25:F1,26:MENUKEYS=dz,27:SHOT=" + menu.string() +
                              ",27:MENUSHOT=" + game.string() + ",28:F1,30:QUIT",
                          "TREVASK_WINDOW_LOG=1 TREVASK_WINDOW_HIDDEN=1");
    EXPECT_EQ(run.status, 0);
    std::vector<std::string> states;
    for (const std::string_view line : ostrel::Lines(run.errors)) {
        const size_t state = line.find(" ms: ");
        if (!line.starts_with("window: pass ") || state == std::string_view::npos) continue;
        const std::string_view moment = line.substr(13, line.find(" at ") - 13);
        states.push_back(std::string(moment) + ": " + std::string(line.substr(state + 5)));
    }
    const std::vector<std::string> expected = {
        "1 frame 0: running speed Full slot 1 note \"\"",
        "16 frame 14: stopped speed Full slot 1 note \"PAUSED  O: A FRAME ON  P: GO ON\"",
        "18 frame 16: running speed Full slot 1 note \"\"",
        "19 frame 16: running speed 3/4 slot 1 note \"SPEED 3/4\"",
        "26 frame 21: menu speed 3/4 slot 1 note \"SPEED 3/4\"",
        "29 frame 22: running speed 3/4 slot 1 note \"SPEED 3/4\""};
    EXPECT_EQ(states, expected) << run.errors;
    EXPECT_NE(ostrel::ReadFile(menu), ostrel::ReadFile(game)) << "the menu lies over the game";
}

TEST_F(WindowTest, AScriptHasAMouse) {
    // Behind the arrows of a setting with three choices, one of them on.
    const fs::path moved = folder / "moved.png", still = folder / "still.png";
    const auto run =
        Play("5:F1,7:SHOT=" + still.string() + ",8:MOUSE=480x360,10:SHOT=" + moved.string() +
             ",11:CLICK=480x360,12:QUIT");
    EXPECT_EQ(run.status, 0) << run.errors;
    EXPECT_NE(ostrel::ReadFile(moved), ostrel::ReadFile(still));
}

}  // namespace
