// What goes to the online service and comes back, word for word.
#include "launcher/online/lobby_client.h"

#include <chrono>
#include <gtest/gtest.h>
#include <thread>

#include "launcher/online/request.h"
#include "tests/support/http_server.h"

namespace {

using launcher::OpenMatch, launcher::Room, launcher::RoomPlayer;

TEST(LobbyClient, SaysWhatTheServiceReads) {
    const support::HttpServer server([](const support::HttpRequest& request) {
        const bool accept = request.path == "/v1/room/accept";
        return support::HttpReply(
            500, accept ? R"({ "accepted" : true })" : R"({"id":"me","players":[]})");
    });
    const std::string room = server.Url() + "/v1/room";
    EXPECT_TRUE(launcher::room_check_in(room, {.secret = "s",
                                               .name = "An\t\"n\" é",
                                               .country = "",
                                               .games = {},
                                               .protocol = 6003,
                                               .version = "0.4.0",
                                               .invitable = true,
                                               .blocked = {}})
                    .ok);
    launcher::room_check_in(room, {.secret = "s",
                                   .name = "Ann",
                                   .country = "DE",
                                   .games = {"korvane"},
                                   .protocol = 6003,
                                   .version = "0.4.0",
                                   .blocked = {"a", "b"},
                                   .lobby = true,
                                   .away = true,
                                   .ask_to = "b",
                                   .ask_game = "korvane",
                                   .ask_title = "Korvane"});
    EXPECT_TRUE(launcher::room_accept(room, "s", "b"));
    const std::vector<support::HttpRequest> requests = server.Requests();
    ASSERT_EQ(requests.size(), 3u);
    EXPECT_EQ(requests[0].body,
              R"({"secret":"s","name":"An\"n\" é","games":[],"protocol":6003,"version":"0.4.0",)"
              R"("invitable":true,"blocked":[],"asks":true})");
    EXPECT_EQ(requests[1].body,
              R"({"secret":"s","name":"Ann","country":"DE","games":["korvane"],"protocol":6003,)"
              R"("version":"0.4.0","invitable":false,"blocked":["a","b"],"asks":true,"away":true,)"
              R"("ask":{"to":"b","game":"korvane","title":"Korvane"},"lobby":true})");
    EXPECT_EQ(requests[2].body, R"({"secret":"s","from":"b"})");
    EXPECT_FALSE(launcher::room_check_in("http://127.0.0.1:1", {}).ok);
}

TEST(LobbyClient, ReadsARoom) {
    const Room room = launcher::read_room(R"({ "players": [
            {"id": "a", "extra": {"id": "x"}, "name": "Up\u0007\n", "games": ["korvane", "other"],
             "country": "br", "version": "0.4.0", "ping": 0, "asks": true, "away": true},
            {"name": "nobody"}, {"id": "b", "ping": null}, 7],
        "id": "me", "others": [{"id": "c"}], "matches": [{"code": "ABC"}],
        "invitations": [{"code": "K", "from": "a", "ask": true}, {"from": "b"}],
        "ask": {"to": "b", "game": "korvane", "state": "waiting"}})");
    ASSERT_TRUE(room.ok);
    EXPECT_EQ(room.id, "me");
    ASSERT_EQ(room.players.size(), 2u);
    const RoomPlayer& player = room.players[0];
    EXPECT_EQ(player.name, "Up");
    EXPECT_EQ(player.games, (std::vector<std::string>{"korvane", "other"}));
    EXPECT_EQ(player.country + player.version, "br0.4.0");
    EXPECT_EQ(player.ping, 0);
    EXPECT_TRUE(player.asks && player.away && !player.busy);
    EXPECT_EQ(room.players[1].ping, -1);
    EXPECT_EQ(room.others.size(), 1u);
    ASSERT_EQ(room.invitations.size(), 1u);
    EXPECT_TRUE(room.invitations[0].ask);
    EXPECT_TRUE(room.has_matches);
    EXPECT_EQ(room.matches.size(), 1u);
    EXPECT_EQ(room.ask_to + room.ask_game + room.ask_state, "bkorvanewaiting");
}

TEST(LobbyClient, TakesNothingElseForAnAnswer) {
    for (const char* const answer :
         {"", "<html>\"players\" \"matches\"</html>", R"({"players":[{"id":"a"},)",
          R"({"players":[{"id":"a"}]} and more)", R"({"players":"matches","matches":"players"})",
          R"(["players","matches"])", "{}"}) {
        EXPECT_FALSE(launcher::read_room(answer).ok) << answer;
        EXPECT_FALSE(launcher::read_matches(answer)) << answer;
    }
    EXPECT_TRUE(launcher::read_matches(R"({"matches":[]})")->empty());
}

TEST(LobbyClient, KeepsWhatIsFarTooMuchToASensibleSize) {
    std::string answer = R"({"players":[)";
    const std::string name(5000, 'x');
    for (int i = 0; i < 100'000; ++i) answer += R"({"id":"a","name":"a"},)";
    answer += R"({"id":"a"}],"others":[{"id":"b","name":")" + name + "\"}]}";
    const Room room = launcher::read_room(answer);
    EXPECT_LE(room.players.size(), 500u);
    EXPECT_GE(room.players.size(), 100u);
    EXPECT_LE(room.others.at(0).name.size(), 100u);
}

// The launcher closes while a request is on its way.
TEST(LobbyClient, HoldsNobodyUp) {
    const auto start = std::chrono::steady_clock::now();
    launcher::begin_request([] {
        std::this_thread::sleep_for(std::chrono::seconds(5));
        return 1;
    });
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(4));
}

TEST(LobbyClient, MakesSecretsThatNobodyHas) {
    const std::string one = launcher::new_room_secret();
    EXPECT_EQ(one.size(), 32u);
    EXPECT_EQ(one.find_first_not_of("0123456789abcdef"), std::string::npos);
    EXPECT_NE(one, launcher::new_room_secret());
}

}  // namespace
