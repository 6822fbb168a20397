// The script that builds and plays, with programs in place of the build and the game that only tell
// how they were called.
#include <cstdlib>
#include <gtest/gtest.h>

#include "common/files.h"
#include "tests/support/temporary_folder.h"

namespace {

namespace fs = std::filesystem;

class RunScript : public testing::Test {
  protected:
    RunScript() {
        fs::create_directories(folder / "tools");
        fs::create_directories(folder / "build/release/bin");
        fs::create_directories(folder / "data");
        fs::copy_file(KORVANE_SOURCE_DIR "/tools/run", folder / "tools/run");
        Place("tools/build", "#!/bin/sh\n");
        Place("build/release/bin/korvane", "#!/bin/sh\necho \" $*\"\n");
    }

    void Place(const std::string& name, const std::string& text) {
        EXPECT_TRUE(ostrel::ReplaceFile(folder / name, text));
        fs::permissions(folder / name, fs::perms::owner_all);
    }

    // How the game was called.
    std::string Run() {
        // The script moves old saves out of XDG_DATA_HOME, so that must not be the real one.
        const std::string command = "cd '" + folder.path.string() +
                                    "' && KORVANE_HOME=data XDG_DATA_HOME=shared tools/run >output";
        EXPECT_EQ(std::system(command.c_str()), 0);
        return ostrel::ReadTextFile(folder / "output").value_or("");
    }

    const support::TemporaryFolder folder;
};

TEST_F(RunScript, StartsInTheShapeThatWasLastChosenInTheMenu) {
    const auto wide = [this] { return Run().find(" --aspect 16:9 ") != std::string::npos; };
    EXPECT_FALSE(wide());
    Place("data/settings.ini", "[features]\nwidescreen=1\n");
    EXPECT_TRUE(wide());
    Place("data/launcher.ini", "[video]\nwidescreen=0\n");
    EXPECT_FALSE(wide()) << "switched off on the launcher since";
}

}  // namespace
