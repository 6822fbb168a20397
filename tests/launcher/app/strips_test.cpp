#include "launcher/app/strips.h"

#include <gtest/gtest.h>

#include "launcher/ui/theme.h"
#include "tests/support/launcher_screen.h"

namespace {

using launcher::Message;
using State = launcher::Updater::State;

constexpr float kWidth = 560;

TEST(Strips, TellOfAnInstallThatFailedButNotOfACheck) {
    launcher::UpdateStrip strip;
    const launcher::UpdateStrip::Context context = {
        .busy = false, .game_running = false, .check = [] {}, .install = [] {}, .open = {}};
    const std::pair<State, bool> states[] = {
        {State::Idle, false},     {State::Checking, false}, {State::Failed, false},
        {State::UpToDate, false}, {State::Available, true}, {State::Installing, true},
        {State::Failed, true},    {State::Failed, true},    {State::Checking, false},
        {State::Failed, false},   {State::Installed, true}, {State::NotUpdatable, true},
    };
    support::PlayKeys("   ", [&](support::Screen& screen) {
        const auto frame = static_cast<size_t>(screen.frameNumber);
        if (frame >= std::size(states)) return;
        const auto& [state, shown] = states[frame];
        strip.draw({.state = state}, kWidth, context);
        // The first frame of a strip that slides in has no height yet.
        EXPECT_EQ(shown, strip.draw({.state = state}, kWidth, context) > 0) << frame;
        ImGui::Dummy({0, 0});
    });
}

// Whether the message is still there after these keys. Under its text stand "Dismiss" and, at its
// right, the box "Do not show again".
bool ShownAfter(const std::string& keys, ostrel::Ini& ini) {
    const std::vector<Message> news = {{"a", "", {"A tournament", "", ""}, {}}};
    launcher::MessageStrip strip;
    float height = 0;
    support::PlayKeys("   " + keys + "   ", [&](support::Screen&) {
        height = strip.draw(news, "es", ini, kWidth, false, [](const std::string&) {});
        ImGui::Dummy({0, 0});
    });
    EXPECT_EQ(height == 0 && !keys.empty(), strip.take_dismissed());
    return height > 0;
}

TEST(Strips, ForgetAMessageForNowOrForGood) {
    ostrel::Ini ini("");
    EXPECT_TRUE(ShownAfter("", ini));
    EXPECT_FALSE(ShownAfter("de", ini));
    EXPECT_TRUE(ShownAfter("", ini));  // The next time that the launcher opens.
    EXPECT_FALSE(ShownAfter("drele", ini));
    EXPECT_EQ("hidden", ini.get("messages", "a"));
    EXPECT_FALSE(ShownAfter("", ini));
}

}  // namespace
