#include "launcher/core/login_start.h"

#include "common/child_process.h"
#include "tests/support/launcher_host.h"

namespace launcher {
namespace {

namespace fs = std::filesystem;

class LoginStart : public support::LauncherHost {
  protected:
    LoginStart() {
        setenv("HOME", home.c_str(), 1);
        fs::current_path(folder.path);
    }
    ~LoginStart() override { fs::current_path("/"); }

    void MoveTo(const fs::path& program) {
        fs::create_directories(program.parent_path());
        Write(program, "");
        host().own_path = [program] { return program; };
    }

    std::string error;
    const fs::path agent = home / "Library/LaunchAgents/local.korvane.launcher.plist";
};

TEST_F(LoginStart, IsAnAgentOfThePlayers) {
    EXPECT_FALSE(starts_with_computer());
    refresh_starts_with_computer();
    EXPECT_TRUE(set_starts_with_computer(false, error));
    EXPECT_FALSE(fs::exists(agent));

    EXPECT_TRUE(set_starts_with_computer(true, error));
    EXPECT_TRUE(starts_with_computer());
    EXPECT_TRUE(set_starts_with_computer(false, error));
    EXPECT_FALSE(starts_with_computer());
    EXPECT_EQ(error, "");
}

TEST_F(LoginStart, FollowsTheLauncher) {
    const std::string reader =
        "import plistlib, sys; agent = plistlib.load(open(sys.argv[1], 'rb')); "
        "print(agent['Label'], agent['RunAtLoad'], *agent['ProgramArguments'], sep='|')";
    const auto read = [&] {
        std::string text;
        run_program("python3", {"-c", reader, agent}, &text);
        return text;
    };
    if (run_program("python3", {"-c", "import plistlib"}) != 0) GTEST_SKIP() << "no python3";
    const fs::path real = fs::canonical(folder.path);
    const std::string start = "local.korvane.launcher|True|";

    MoveTo(real / "Tom & <Jerry>" / "korvane-launcher");
    ASSERT_TRUE(set_starts_with_computer(true, error));
    EXPECT_EQ(read(), start + (real / "Tom & <Jerry>" / "korvane-launcher").string() + "\n");

    MoveTo(real / "Korvane.app/Contents/MacOS/korvane-launcher");
    refresh_starts_with_computer();
    EXPECT_EQ(read(), start + "/usr/bin/open|-a|" + (real / "Korvane.app").string() + "\n");
}

TEST_F(LoginStart, WritesNothingThatWouldLeadNowhere) {
    host().own_path = [] { return ""; };
    EXPECT_FALSE(set_starts_with_computer(true, error));
    EXPECT_EQ(error, "Could not write " + agent.string() + ".");
    EXPECT_FALSE(fs::exists(agent));

    MoveTo(launcher / "korvane-launcher");
    unsetenv("HOME");
    EXPECT_FALSE(set_starts_with_computer(true, error));
    EXPECT_FALSE(fs::exists("Library"));
}

}  // namespace
}  // namespace launcher
