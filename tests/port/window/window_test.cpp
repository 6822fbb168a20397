// Plays in a window that nobody sees, by the keys of a script.
#include <filesystem>
#include <gtest/gtest.h>

#include "common/files.h"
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

    support::ProgramRun Play(const std::string& keys) {
        return support::RunKorvane(
            std::string("--video software --unthrottled --disc '") + kDemoDisc + "' --settings " +
                (folder / "settings.ini").string() + " --backup " +
                (folder / "backup.bin").string(),
            "TREVASK_NO_LIFTS=1 SDL_VIDEODRIVER=dummy SDL_AUDIODRIVER=dummy TREVASK_WINDOW_KEYS='" +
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
    const auto run = Play("5:F5,5:F9,6:F12,10:ESC,12:SHOT" + menuPicture.string() +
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

}  // namespace
