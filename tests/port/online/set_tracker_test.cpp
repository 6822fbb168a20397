#include "port/online/set_tracker.h"

#include <gtest/gtest.h>

#include "tests/support/toy_game.h"

namespace {

struct Stretch {
    int frames, result;
    bool versus = true;
};

port::SetTracker Play(int format, const std::vector<Stretch>& stretches, bool host = true) {
    support::ToyGame game;
    game.results = {0};
    game.features["online_first_to"] = format;
    port::SetTracker set;
    set.Begin(game, host);
    for (const Stretch& stretch : stretches) {
        for (int i = 0; i < stretch.frames; ++i) set.Take(stretch.result, stretch.versus);
    }
    return set;
}

TEST(SetTracker, CountsAResultOnceAndOnlyAfterAFight) {
    const struct {
        std::vector<Stretch> stretches;
        std::array<int, 2> score;
    } kCases[] = {
        {{{60, 0}, {90, 1}}, {1, 0}},
        {{{59, 0}, {90, 1}}, {0, 0}},
        {{{60, 0}, {1, 3}, {1, 1}}, {0, 0}},
        {{{60, 0}, {1, 3}, {60, 0}, {1, 2}}, {0, 1}},
        {{{60, 0}, {1, 7}, {1, 1}}, {0, 0}},
        {{{60, 0, false}, {1, 1, false}}, {0, 0}},
        {{{60, 0}, {1, 1}, {60, 0}, {1, 1}, {60, 0}, {1, 1}, {60, 0}, {1, 1}}, {3, 0}},
    };
    for (const auto& game : kCases) EXPECT_EQ(Play(1, game.stretches).score, game.score);
}

TEST(SetTracker, KnowsItsFormats) {
    const char* const kFormats[] = {"Casual", "FT3", "FT5", "FT10", "Casual"};
    for (int format = 0; format < 5; ++format)
        EXPECT_EQ(Play(format, {}).Format(), kFormats[format]);
}

// The guest may only stop once it knows that the host has seen the same.
TEST(SetTracker, BothSidesMustAgree) {
    const std::vector<Stretch> game = {{60, 0}, {1, 2}};
    std::vector<Stretch> games;
    for (int i = 0; i < 3; ++i) games.insert(games.end(), game.begin(), game.end());
    port::SetTracker host = Play(1, games), guest = Play(1, games, false);

    EXPECT_TRUE(guest.TakeReport(host.Report()));
    EXPECT_FALSE(guest.Agrees());
    EXPECT_TRUE(host.TakeReport(guest.Report()));
    EXPECT_TRUE(host.Agrees());
    EXPECT_TRUE(guest.TakeReport(host.Report()));
    EXPECT_TRUE(guest.Agrees());

    EXPECT_FALSE(host.TakeReport({3, {3, 3}}));
    EXPECT_FALSE(host.TakeReport({3, {2, 1}}));
    EXPECT_FALSE(host.Disputed());
    EXPECT_TRUE(host.TakeReport({3, {3, 0}}));
    EXPECT_TRUE(host.Disputed());
}

}  // namespace
