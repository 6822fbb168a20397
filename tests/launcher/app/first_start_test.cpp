#include <gtest/gtest.h>

#include "tests/support/launcher_app.h"

namespace {

using FirstStart = support::LauncherApp;

TEST_F(FirstStart, ChoosesThePresetOnce) {
    const auto settings = home / "settings.ini", ini = home / "launcher.ini";
    Play("");
    EXPECT_EQ("[features]\npreset=enhanced\n", Read(settings));
    EXPECT_EQ("[launcher]\npreset_chosen=1\n", Read(ini));
    Write(settings, "");
    Play("");
    EXPECT_EQ("", Read(settings));

    // A player who chose before there was a launcher.
    std::filesystem::remove(ini);
    Write(settings, "[features]\npreset=pure\n");
    Play("");
    EXPECT_EQ("[features]\npreset=pure\n", Read(settings));
    EXPECT_EQ("[launcher]\npreset_chosen=1\n", Read(ini));
}

}  // namespace
