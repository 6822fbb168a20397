#include "port/online/netplay.h"

#include <cstdio>
#include <gtest/gtest.h>

#include "tests/support/two_players.h"

namespace {

using support::Player;
using support::TwoPlayers;

// Buttons that change every few frames, as a player's do.
uint16_t Pad(int player, uint64_t frame) {
    const uint64_t press = (frame / 5 + 1) * (player + 3) * 0x9E3779B97F4A7C15;
    return static_cast<uint16_t>(press >> 40) & 0xFFF8;
}

Player::Pads PadsOf(int player) {
    return [player](uint64_t frame) { return Pad(player, frame); };
}

// The hashes of a game that two players play on one machine, whose pads come as late as online.
std::vector<uint32_t> PlainRun(uint64_t frames, uint64_t delay) {
    support::ToyGame game;
    std::vector<uint32_t> hashes;
    for (uint64_t frame = 0; frame < frames; ++frame) {
        port::PadPair pads = {};
        for (int player = 0; frame >= delay && player < 2; ++player)
            pads[player] = Pad(player, frame - delay);
        game.Step(pads, true, true);
        hashes.push_back(game.StateHash());
    }
    return hashes;
}

struct Weather {
    const char* name;
    int delay, jitter, loss;
    int inputDelay;
    uint64_t frames;
};

class NetplayWeather : public testing::TestWithParam<Weather> {};

TEST_P(NetplayWeather, EveryConfirmedFrameIsThatOfAPlainRun) {
    const Weather& weather = GetParam();
    port::NetSettings settings;
    settings.fakeDelay = weather.delay;
    settings.fakeJitter = weather.jitter;
    settings.fakeLoss = weather.loss;
    settings.delay = weather.inputDelay;
    TwoPlayers match(settings);
    ASSERT_TRUE(match.began);

    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> log(std::tmpfile(), std::fclose);
    for (Player* player : {&match.host, &match.guest}) player->game.hashLog = log.get();
    match.host.pads = PadsOf(0);
    match.guest.pads = PadsOf(1);
    ASSERT_TRUE(match.Meet()) << match.guest.reason;
    ASSERT_TRUE(match.RunUntil(
        [&] {
            return match.host.game.confirmedHashes.size() >= weather.frames &&
                   match.guest.game.confirmedHashes.size() >= weather.frames;
        },
        weather.frames * 40))
        << match.host.netplay.endReason << match.guest.netplay.endReason;

    for (Player* player : {&match.host, &match.guest}) {
        std::vector<uint32_t>& hashes = player->game.confirmedHashes;
        hashes.resize(weather.frames);
        EXPECT_EQ(hashes, PlainRun(weather.frames, weather.inputDelay));
        EXPECT_LE(player->netplay.rollback.mostAtOnce, port::Rollback::kMostGuesses);
        player->netplay.Report(true);
    }
}

INSTANTIATE_TEST_SUITE_P(Netplay, NetplayWeather,
                         testing::Values(Weather{"Cable", 0, 0, 0, 2, 600},
                                         Weather{"Internet", 60, 10, 10, 2, 10'000},
                                         Weather{"Awful", 120, 60, 40, 0, 2000},
                                         Weather{"Delayed", 60, 10, 10, 8, 1000}),
                         [](const auto& info) { return info.param.name; });

}  // namespace
