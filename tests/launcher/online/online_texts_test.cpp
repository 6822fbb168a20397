#include "launcher/online/online_texts.h"

#include <gtest/gtest.h>

namespace {

using launcher::Invitation, launcher::OnlineReader, launcher::OpenMatch, launcher::RoomPlayer;

const OnlineReader kAnn = {.title = "Korvane", .game = "korvane", .named = true};

TEST(OnlineTexts, TellOfPlayers) {
    const RoomPlayer whole = {.id = "a",
                              .name = "Up",
                              .games = {"other", "korvane"},
                              .country = "br",
                              .version = "0.3.9",
                              .ping = 0};
    EXPECT_EQ(player_line(whole, kAnn, "Away"),
              "Brazil · Ping ~0 ms · Version 0.3.9 · Away · Has Korvane.");
    EXPECT_EQ(other_player_line(whole),
              "Brazil · Ping ~0 ms · Version 0.3.9 (you have 0.4.0): both need the same version.");

    const RoomPlayer bare = {.id = "b", .name = "Bob", .country = "xyz"};
    EXPECT_EQ(player_line(bare, {.title = "Korvane", .game = "korvane"}, ""),
              "Version 0.4.0 · Hasn't added Korvane yet: they can when invited. "
              "Give yourself a name to invite.");
    EXPECT_EQ(other_player_line(bare), "");
}

TEST(OnlineTexts, TellOfMatches) {
    const auto line = [](int waiting, bool runs, int ping, const char* version) {
        return launcher::match_line({.game = "",
                                     .title = "",
                                     .version = version,
                                     .code = "",
                                     .name = "",
                                     .waiting = waiting,
                                     .watching = runs,
                                     .ping = ping});
    };
    EXPECT_EQ(line(59, false, -1, ""), "Waiting for a player");
    EXPECT_EQ(line(119, false, 7, "0.4.0"), "Waiting 1 min. Ping ~7 ms. Version 0.4.0");
    EXPECT_EQ(line(900, true, -1, "0.5.0"),
              "Match in progress. Version 0.5.0 (you have 0.4.0): both need the same version.");
}

TEST(OnlineTexts, TellOfInvitations) {
    Invitation invitation = {.code = "", .from = "", .name = "Bob", .game = "korvane"};
    const std::pair<const char*, const char*> sets[] = {
        {"", "Bob invites you to Korvane"},
        {"Casual", "Bob invites you to a casual match of Korvane"},
        {"FT10", "Bob invites you to a first-to-10 set of Korvane"},
        {"FT", "Bob invites you to FT of Korvane"},
        {"FT1x", "Bob invites you to FT1x of Korvane"},
    };
    for (const auto& [set, title] : sets) {
        invitation.set = set;
        EXPECT_EQ(invitation_title(invitation, kAnn), title);
    }
    EXPECT_EQ(invitation_help(invitation, kAnn, true),
              "Accept starts the game and joins their match.");
    EXPECT_EQ(invitation_help(invitation, kAnn, false), "Add your Korvane game files to accept.");
    invitation.ask = true;
    EXPECT_EQ(invitation_help(invitation, kAnn, true),
              "Accept, and the game starts for both of you as soon as Bob's is ready.");
    invitation.game = invitation.title = "Another";
    EXPECT_EQ(invitation_help(invitation, kAnn, true),
              "Your version of Korvane hasn't Another: update to play it.");
}

}  // namespace
