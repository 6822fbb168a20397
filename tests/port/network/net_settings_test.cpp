#include "port/network/net_settings.h"

#include <gtest/gtest.h>

namespace {

using port::NetSettings;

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

}  // namespace
