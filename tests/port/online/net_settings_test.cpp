#include "port/online/net_settings.h"

#include <gtest/gtest.h>

#include "runtime/game_registry.h"
#include "tests/support/toy_game.h"

namespace {

using port::NetSettings;
using port::Sharing;

struct Read {
    NetSettings settings;
    bool known = false, online = false;
    int taken = 0;  // Arguments besides the option.
};

Read ReadOption(std::vector<std::string> arguments) {
    std::vector<char*> argv;
    for (std::string& argument : arguments) argv.push_back(argument.data());
    Read read;
    read.settings.fakeLoss = 7;
    read.known = NetSettings::Option(static_cast<int>(argv.size()), argv.data(), read.taken,
                                     read.settings, read.online);
    return read;
}

TEST(NetSettings, TakesItsOptions) {
    using Relay = NetSettings::Relay;
    const struct {
        std::vector<std::string> arguments;
        int taken;
        std::function<bool(const Read&)> check;
    } kCases[] = {
        {{"--host", "9000"}, 1, [](auto& r) { return r.settings.host && r.settings.port == 9000; }},
        {{"--host", "--net-delay"}, 0, [](auto& r) { return r.online && r.settings.port == 7846; }},
        {{"--join", "ABC-DEF"}, 1, [](auto& r) { return r.online && !r.settings.host; }},
        {{"--join"}, 0, [](auto& r) { return r.online && r.settings.join.empty(); }},
        {{"--net-delay", "-3"}, 1, [](auto& r) { return r.settings.delay == 0; }},
        {{"--net-delay", "12"}, 1, [](auto& r) { return r.settings.delay == 8; }},
        {{"--net-delay", "much"}, 1, [](auto& r) { return r.settings.delay == 0; }},
        {{"--net-relay", "only"}, 1, [](auto& r) { return r.settings.relay == Relay::Only; }},
        {{"--net-relay", "ONLY"}, 1, [](auto& r) { return r.settings.relay == Relay::AsNeeded; }},
        {{"--net-forward", "off"}, 1, [](auto& r) { return !r.settings.forward; }},
        {{"--net-list", "x"}, 0, [](auto& r) { return r.settings.listed && !r.online; }},
        {{"--net-invite", "A:B:C"},
         1,
         [](auto& r) { return r.settings.invite == "A" && r.settings.inviteFrom == "B:C"; }},
        {{"--net-fake", "60:10"},
         1,
         [](auto& r) { return r.settings.fakeDelay == 60 && r.settings.fakeLoss == 7; }},
    };
    for (const auto& option : kCases) {
        const Read read = ReadOption(option.arguments);
        EXPECT_TRUE(read.known && option.check(read)) << testing::PrintToString(option.arguments);
        EXPECT_EQ(read.taken, option.taken) << option.arguments[0];
    }
    EXPECT_FALSE(ReadOption({"--movie", "x"}).known);
}

class SharedSettings : public testing::Test {
  protected:
    SharedSettings() {
        trevask::TheGame().features = {
            {"blood", "Game", "", "", 0, {"None", "Red", "Green"}},
            {"dummy", "Game", "", "", ostrel::kTrainingAid},
            {"online_ping", "Online", "", ""},
            {"fast", "Modes", "", ""},
            {"camera", "Video", "", ""},
        };
        game.features = {{"blood", 2}, {"dummy", 1}, {"online_ping", 1}, {"camera", 1}};
    }
    ~SharedSettings() override { trevask::TheGame() = {}; }

    support::ToyGame game;
};

TEST_F(SharedSettings, WhoseValueHolds) {
    const struct {
        const char *feature, *page;
        Sharing sharing;
    } kCases[] = {
        {"online_first_to", "Online", Sharing::Hosts},
        {"run_ahead", "Game", Sharing::Off},
        {"dummy", "Game", Sharing::Off},
        {"window_size", "Game", Sharing::Own},
        {"widescreen", "Video", Sharing::Hosts},
        {"any", "Cheats", Sharing::Hosts},
        {"any", "Video", Sharing::Off},
    };
    for (const auto& [feature, page, sharing] : kCases)
        EXPECT_EQ(port::NetShared(feature, page), sharing) << feature << " on " << page;
}

TEST_F(SharedSettings, TheHostsValuesReachTheOtherGame) {
    port::ApplyHostSettings(game);
    EXPECT_EQ(game.features["camera"], 0);
    EXPECT_EQ(game.features["blood"], 2);
    const std::string text = port::SharedText(game);
    EXPECT_EQ(text, "blood=2,");

    support::ToyGame guest;
    guest.features = {{"fast", 1}, {"online_ping", 1}, {"camera", 1}};
    port::ApplySharedSettings(guest, port::ReadSharedText(text));
    EXPECT_EQ(guest.features["blood"], 2);
    EXPECT_EQ(guest.features["fast"], 0);
    EXPECT_EQ(guest.features["online_ping"], 1);
    EXPECT_EQ(guest.features["camera"], 0);

    port::ApplySharedSettings(guest, port::ReadSharedText("junk,blood=3,fast=-1,"));
    EXPECT_EQ(guest.features["blood"], 0) << "there is no such choice";
    EXPECT_EQ(guest.features["fast"], 0);
}

}  // namespace
