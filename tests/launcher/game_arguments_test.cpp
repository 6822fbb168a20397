#include "launcher/core/game_arguments.h"

#include <algorithm>

#include "common/text.h"
#include "tests/support/launcher_host.h"
#include "tests/support/program_run.h"

namespace launcher {
namespace {

using Lines = std::vector<std::string>;

class GameArguments : public support::LauncherHost {
  protected:
    std::string Arguments(const Lines& lines, bool atStart = false) {
        ini.lines = lines;
        Target target = all_launches().front();
        target.at_start = atStart;
        return ostrel::Join(arguments_for(ini, target), " ");
    }

    ostrel::Ini ini{home / "launcher.ini"};
};

TEST_F(GameArguments, FollowTheSwitches) {
    const std::string always = "--disc /d.iso --backup " + (home / "saves/backup.bin").string() +
                               " --settings " + (home / "settings.ini").string();
    const Lines disc = {"[game]", "disc=/d.iso"};
    struct {
        Lines lines;
        bool atStart;
        const char* options;
    } const cases[] = {
        {{}, false, ""},
        {{"[video]", "fullscreen=1"}, false, " --fullscreen"},
        {{"[video]", "fullscreen=yes", "high_resolution=no"}, false, ""},
        {{"[video]", "fullscreen=0"}, true, " --fullscreen"},
        {{"[video]", "widescreen=1"}, false, " --widescreen"},
        {{"[video]", "widescreen=1", "high_resolution=0"}, false, " --video software"},
        {{"[audio]", "muted=1"}, false, " --mute"},
        {{"[audio]", "muted=true"}, false, ""},
    };
    for (const auto& [lines, atStart, options] : cases) {
        Lines all = disc;
        all.insert(all.end(), lines.begin(), lines.end());
        EXPECT_EQ(Arguments(all, atStart), always + options) << testing::PrintToString(lines);
    }
}

TEST_F(GameArguments, AreWhatTheGameTakes) {
    const std::string arguments = Arguments({"[game]", "disc=/no/disc", "[video]", "fullscreen=1",
                                             "widescreen=1", "[audio]", "muted=1"});
    // It reads them all before it misses the disc; what it can't take ends with 2.
    EXPECT_EQ(support::RunKorvane(arguments + " --headless").status, 1);
}

TEST_F(GameArguments, TheEnvironmentCarriesTheLaunchersSettings) {
    const auto environment = [this](Lines lines) {
        ini.lines = std::move(lines);
        std::string all;
        for (const auto& [name, value] : environment_for(ini, all_launches().front())) {
            if (name.starts_with("OSTREL_")) all += name.substr(7) + "=" + value + "\n";
        }
        return all;
    };
    const std::string launchers =
        "LAUNCHER_INI=" + ini.path.string() + "\nLAUNCHER_VIDEO=video\nLAUNCHER_GLOBAL=\n";
    EXPECT_EQ(environment({"[launcher]", "language=es", "menu_button=stick", "power_menu=yes"}),
              launchers +
                  "POWER_FILE=\nCOVERS=\nLANGUAGE=es\nMENU_BUTTON=guide-stick\n"
                  "MENU_TABS=1\nMENU_CONFIRM=south\n");
    EXPECT_EQ(environment({"[launcher]", "language=pt", "menu_button=chord", "menu_tabs=0",
                           "menu_confirm=east", "power_menu=1"}),
              launchers + "POWER_FILE=" + (home / "power-request.txt").string() +
                  "\nCOVERS=\nLANGUAGE=pt-BR\nMENU_BUTTON=chord\nMENU_TABS=0\n"
                  "MENU_CONFIRM=east\n");
}

TEST_F(GameArguments, ADescriptionMayHaveMore) {
    Description description = describe();
    description.setting_options = {{"soundtrack", "--soundtrack"}, {"empty", "--empty"}};
    description.shader_presets = "display_shader";
    description.toggles.push_back({.key = "scanlines", .title = "", .text = "", .shared = true});
    Target target = all_launches().front();
    target.description = &description;
    target.display_section = "own";
    ini.lines = {"[game]", "soundtrack=/a b", "[video]", "scanlines=1", "[own]", "widescreen=1"};
    EXPECT_TRUE(toggle_on(ini, target, "scanlines"));
    EXPECT_TRUE(toggle_on(ini, target, "widescreen"));
    const std::vector<std::string> arguments = arguments_for(ini, target);
    EXPECT_EQ(arguments.back(), "/a b");
    EXPECT_EQ(std::ranges::count(arguments, "--empty"), 0);
    const GameProcess::Environment environment = environment_for(ini, target);
    const auto has = [&environment](const std::string& name, const std::string& value) {
        return std::ranges::count(environment, std::pair(name, value)) == 1;
    };
    EXPECT_TRUE(has("OSTREL_LAUNCHER_GLOBAL", "scanlines"));
    EXPECT_TRUE(has("OSTREL_SHADERS", home / "shaders"));
}

TEST_F(GameArguments, AnApplicationGoesBeforeThePlainProgram) {
    EXPECT_EQ(program_path("korvane"), std::filesystem::canonical(launcher) / "korvane");
    std::filesystem::create_directory(launcher / "korvane_app");
    EXPECT_EQ(program_path("korvane").filename(), "korvane_app");
}

}  // namespace
}  // namespace launcher
