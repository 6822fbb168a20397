#include "launcher/core/change_settings.h"

#include <gtest/gtest.h>

#include "common/files.h"
#include "tests/support/temporary_folder.h"

namespace {

using launcher::change_setting;

TEST(ChangeSettings, KeepsWhatOthersSavedMeanwhile) {
    const support::TemporaryFolder folder;
    ostrel::Ini mine(folder / "launcher.ini"), theirs(folder / "launcher.ini");
    EXPECT_TRUE(change_setting(mine, "audio", "muted", "1"));
    EXPECT_TRUE(change_setting(theirs, "video", "widescreen", "1"));
    EXPECT_TRUE(change_setting(mine, "audio", "muted", "0"));
    EXPECT_EQ("1", mine.get("video", "widescreen"));
    EXPECT_EQ("[audio]\nmuted=0\n\n[video]\nwidescreen=1\n",
              ostrel::ReadTextFile(folder / "launcher.ini"));
}

TEST(ChangeSettings, HoldsAChangeThatCannotBeSaved) {
    const support::TemporaryFolder folder;
    ASSERT_TRUE(ostrel::ReplaceFile(folder / "file", std::string_view("x")));
    ostrel::Ini settings(folder / "file" / "launcher.ini");
    testing::internal::CaptureStderr();
    EXPECT_FALSE(change_setting(settings, "audio", "muted", "1"));
    EXPECT_NE("", testing::internal::GetCapturedStderr());
    EXPECT_EQ("1", settings.get("audio", "muted"));
}

}  // namespace
