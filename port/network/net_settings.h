// What the player asks of online play.
#pragma once

#include <string>

namespace port {

struct NetSettings {
    enum class Relay { Never = -1, AsNeeded = 0, Only = 1 };

    bool host = false;
    std::string join;  // An address or a match code.
    int port = 7846;
    int delay = 2;        // In frames, the host's choice.
    std::string service;  // The online service's address. Empty or "off": none.
    std::string stunServers;
    Relay relay = Relay::AsNeeded;
    bool forward = true;  // Asks the router for a port.
    bool listed = false;
    std::string name;
    std::string invite, inviteFrom, inviteName;
    // To try a match on a bad network: milliseconds more for every packet, up to so many
    // milliseconds more or less, and how many of a hundred are lost.
    int fakeDelay = 0, fakeJitter = 0, fakeLoss = 0;

    // With the servers of this release.
    NetSettings();

    // Takes the option at `index` with its arguments, which moves `index` on. False for an option
    // of something else. `online` becomes true when the option asks for a match.
    static bool Option(int argc, char** argv, int& index, NetSettings& settings, bool& online);

    bool HasService() const { return !service.empty() && service != "off"; }
};

inline constexpr int kMostInputDelay = 8;

}  // namespace port
