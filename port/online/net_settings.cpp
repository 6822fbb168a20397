#include "port/online/net_settings.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <limits>

#include "common/online_servers.h"
#include "common/text.h"
#include "port/online/net_game.h"
#include "runtime/game_registry.h"

namespace port {
namespace {

int Number(std::string_view text) {
    using Limits = std::numeric_limits<int>;
    return ostrel::LeadingNumber(text, Limits::min(), Limits::max()).value_or(0);
}

void TakeRelay(NetSettings& settings, const std::string& value) {
    using enum NetSettings::Relay;
    settings.relay = value == "only" ? Only : value == "off" ? Never : AsNeeded;
}

// CODE[:FROM]
void TakeInvite(NetSettings& settings, const std::string& value) {
    const size_t colon = value.find(':');
    settings.invite = value.substr(0, colon);
    settings.inviteFrom = colon == std::string::npos ? "" : value.substr(colon + 1);
}

struct Row {
    std::string_view name;
    void (*take)(NetSettings& settings, const std::string& value);
};

// Each takes the next argument, whatever it looks like; a missing one is empty.
constexpr Row kRows[] = {
    {"--join",
     [](NetSettings& settings, const std::string& value) {
         settings.host = false;
         settings.join = value;
     }},
    {"--net-port",
     [](NetSettings& settings, const std::string& value) { settings.port = Number(value); }},
    {"--net-delay",
     [](NetSettings& settings, const std::string& value) {
         settings.delay = std::clamp(Number(value), 0, kMostInputDelay);
     }},
    {"--net-service",
     [](NetSettings& settings, const std::string& value) { settings.service = value; }},
    {"--net-relay", TakeRelay},
    {"--net-forward",
     [](NetSettings& settings, const std::string& value) { settings.forward = value != "off"; }},
    {"--net-name", [](NetSettings& settings, const std::string& value) { settings.name = value; }},
    {"--net-invite", TakeInvite},
    {"--net-invite-name",
     [](NetSettings& settings, const std::string& value) { settings.inviteName = value; }},
    {"--net-fake",
     [](NetSettings& settings, const std::string& value) {
         std::sscanf(value.c_str(), "%d:%d:%d", &settings.fakeDelay, &settings.fakeJitter,
                     &settings.fakeLoss);
     }},
};

bool IsTrainingAid(std::string_view id) {
    return std::ranges::any_of(trevask::TheGame().features, [id](const trevask::Feature& feature) {
        return feature.id == id && feature.flags & ostrel::kTrainingAid;
    });
}

template <typename Words>
bool Contains(const Words& words, std::string_view word) {
    return std::ranges::find(words, word) != std::end(words);
}

// A value that the feature doesn't have, from a damaged packet or another version, is off.
int AllowedValue(const trevask::Feature& feature, int value) {
    const int values = feature.choices.empty() ? 2 : static_cast<int>(feature.choices.size());
    return value >= 0 && value < values ? value : 0;
}

}  // namespace

NetSettings::NetSettings() : service(ostrel::OnlineService()), stunServers(ostrel::StunServers()) {}

bool NetSettings::Option(int argc, char** argv, int& index, NetSettings& settings, bool& online) {
    const std::string_view option = argv[index];
    const char* next = index + 1 < argc ? argv[index + 1] : nullptr;
    if (option == "--host") {
        settings.host = online = true;
        if (next != nullptr && next[0] != '-') {
            settings.port = Number(next);
            ++index;
        }
        return true;
    }
    if (option == "--net-list") {
        settings.listed = true;
        return true;
    }
    if (option == "--net-arcade") return true;  // Accepted, and without effect.

    const Row* row = std::ranges::find(kRows, option, &Row::name);
    if (row == std::end(kRows)) return false;
    row->take(settings, next != nullptr ? next : "");
    if (next != nullptr) ++index;
    online = online || option == "--join";
    return true;
}

Sharing NetShared(std::string_view feature, std::string_view page) {
    constexpr std::string_view kOwn[] = {
        "crt_output",      "window_size",       "crt_display",       "online_ping",
        "online_delay",    "display_shape",     "display_shader",    "touch_controls",
        "display_scaling", "custom_soundtrack", "online_hide_names", "display_borderless"};
    constexpr std::string_view kHostsPages[] = {"Game", "Modes", "Cheats"};

    if (feature == "online_first_to") return Sharing::Hosts;
    if (feature == "run_ahead" || IsTrainingAid(feature)) return Sharing::Off;
    if (Contains(kOwn, feature)) return Sharing::Own;
    if (feature == "widescreen" || Contains(kHostsPages, page)) return Sharing::Hosts;
    return Sharing::Off;
}

std::string SharedText(NetGame& game) {
    std::string text;
    for (const trevask::Feature& feature : trevask::TheGame().features) {
        if (NetShared(feature.id, feature.page) != Sharing::Hosts) continue;
        const int value = game.Feature(feature.id);
        if (value != 0) text += feature.id + "=" + std::to_string(value) + ",";
    }
    return text;
}

SharedValues ReadSharedText(std::string_view text) {
    SharedValues values;
    for (const std::string_view item : ostrel::Split(text, ',')) {
        const size_t equals = item.find('=');
        if (equals == std::string_view::npos) continue;
        values.insert_or_assign(std::string(item.substr(0, equals)),
                                Number(item.substr(equals + 1)));
    }
    return values;
}

void ApplyHostSettings(NetGame& game) {
    for (const trevask::Feature& feature : trevask::TheGame().features) {
        if (NetShared(feature.id, feature.page) == Sharing::Off)
            game.SetFeatureForNow(feature.id, 0);
    }
}

void ApplySharedSettings(NetGame& game, const SharedValues& values) {
    for (const trevask::Feature& feature : trevask::TheGame().features) {
        const Sharing sharing = NetShared(feature.id, feature.page);
        if (sharing == Sharing::Own) continue;
        const auto value = values.find(feature.id);
        const bool given = sharing == Sharing::Hosts && value != values.end();
        game.SetFeatureForNow(feature.id, given ? AllowedValue(feature, value->second) : 0);
    }
}

}  // namespace port
