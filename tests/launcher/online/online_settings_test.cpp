#include "launcher/online/online_settings.h"

#include <gtest/gtest.h>

#include "port/network/net_settings.h"

namespace {

using launcher::Online;
using port::NetSettings;

struct OnlineSettings : testing::Test {
    // As the game understands them.
    static NetSettings Understood(std::vector<std::string> arguments) {
        arguments.insert(arguments.begin(), "korvane");
        std::vector<char*> words;
        for (std::string& argument : arguments) words.push_back(argument.data());
        const int count = static_cast<int>(words.size());
        NetSettings settings;
        bool online = false;
        for (int i = 1; i < count; ++i) {
            EXPECT_TRUE(NetSettings::Option(count, words.data(), i, settings, online)) << words[i];
        }
        EXPECT_TRUE(online);
        return settings;
    }

    ostrel::Ini ini{""};
    Online online = launcher::describe().online_options;
};

TEST_F(OnlineSettings, ReachTheGame) {
    online.lobby_url = "http://service/v1/lobby";
    NetSettings game = Understood(host_arguments(ini, online));
    EXPECT_TRUE(game.host && !game.listed && game.name.empty());
    EXPECT_EQ(game.delay, 2);

    ini.set("online", "name", "--host");
    ini.set("online", "delay", "5");
    game = Understood(host_arguments(ini, online));
    EXPECT_TRUE(game.host && game.listed);
    EXPECT_EQ(game.name, "--host");
    EXPECT_EQ(game.delay, 5);

    game = Understood(join_arguments(ini, online, "ABC-DEF"));
    EXPECT_FALSE(game.host);
    EXPECT_EQ(game.join, "ABC-DEF");
    EXPECT_EQ(game.name, "--host");

    ini.set("online", "name", "Ann");
    game = Understood(invite_arguments(ini, online, {.id = "b", .name = "Bob"}, "a"));
    EXPECT_TRUE(game.host && !game.listed);
    EXPECT_EQ(game.invite + game.inviteFrom + game.inviteName + game.name, "baBobAnn");
    EXPECT_EQ(game.delay, 5);
}

TEST_F(OnlineSettings, FallBackWhereTheyAreNone) {
    for (const char* const delay : {"", "9", "10", "-1", "x"}) {
        ini.set("online", "delay", delay);
        EXPECT_EQ(delay_chosen(ini, online), 2) << delay;
    }
    online.default_delay = 12;
    EXPECT_EQ(delay_chosen(ini, online), 8);

    ini.set("online", "name", std::string(62, 'n') + "éé");
    EXPECT_EQ(launcher::online_name(ini), std::string(62, 'n'));
    ini.set("online", "blocked", ",a,,b c,");
    EXPECT_EQ(launcher::blocked_players(ini), (std::vector<std::string>{"a", "b c"}));
    EXPECT_TRUE(launcher::invitable(ini));
    EXPECT_EQ(launcher::online_refresh(ini), 3);
}

// Another game's launcher has these.
TEST_F(OnlineSettings, GiveOnlyOptionsThatTheGameHas) {
    online = {.host_option = "-h",
              .join_option = "-j",
              .lobby_url = "",
              .arcade_option = "-a",
              .joiner_delay = true,
              .room_url = "",
              .watch_option = "-w",
              .spectators_option = "-s"};
    using Words = std::vector<std::string>;
    ini.set("online", "name", "Ann");
    EXPECT_EQ(host_arguments(ini, online), (Words{"-h"}));
    ini.set("online", "arcade", "1");
    ini.set("online", "spectators", "1");
    online.delay_option = "-d";
    EXPECT_EQ(host_arguments(ini, online), (Words{"-h", "-s", "-a", "-d", "0"}));
    EXPECT_EQ(join_arguments(ini, online, "X"), (Words{"-j", "X", "-d", "0"}));
    EXPECT_EQ(join_arguments(ini, online, "X", true), (Words{"-w", "X"}));
}

}  // namespace
