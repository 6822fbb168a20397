#include <gtest/gtest.h>

#include "launcher/core/command_line.h"

namespace launcher {
namespace {

TEST(LauncherCommandLine, PlayTakesAGameAndWhatFollows) {
    CommandLine line = read_command_line({"--play", "x", "--", "--fullscreen", "--page"});
    EXPECT_TRUE(line.play);
    EXPECT_EQ(line.game, "x");
    EXPECT_EQ(line.game_arguments, (std::vector<std::string>{"--fullscreen", "--page"}));
    line = read_command_line({"--page", "--play", "--bogus", "--play", "--page", "online"});
    EXPECT_TRUE(line.play);
    EXPECT_EQ(line.game, "");
    EXPECT_EQ(line.page, "online");
    EXPECT_FALSE(read_command_line({"--page", "--play"}).play);
}

TEST(LauncherCommandLine, OnlyASizeThatHoldsTheWindowCounts) {
    struct {
        const char* text;
        int width, height;
    } const cases[] = {{"1200x800", 1200, 800}, {"300x700", 980, 660}, {"many", 980, 660}};
    for (const auto& [text, width, height] : cases) {
        const CommandLine line = read_command_line({"--size", text, "--screenshot"});
        EXPECT_TRUE(line.has_size);
        EXPECT_EQ(line.width, width) << text;
        EXPECT_EQ(line.height, height) << text;
        EXPECT_EQ(line.screenshot, "");
    }
}

}  // namespace
}  // namespace launcher
