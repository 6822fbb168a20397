#include "port/network/stun_survey.h"

#include <algorithm>
#include <cstdio>

namespace port {

void StunSurvey::Ask(uint64_t now) {
    askedAt = now;
    for (const NetAddress& server : servers)
        socket.Send(server, StunWriter(StunType::Binding, question).message);
}

void StunSurvey::KeepOpen(uint64_t now) {
    constexpr uint64_t kEveryMs = 15'000;
    if (servers.empty() || now - askedAt <= kEveryMs) return;
    question = NewTransactionId();
    Ask(now);
}

void StunSurvey::Told() {
    told = true;
    changed = false;
}

bool StunSurvey::Take(PacketBytes datagram, const NetAddress& from, uint64_t now) {
    const std::optional<StunMessage> message = StunMessage::Read(datagram);
    if (!message || message->type != SuccessOf(StunType::Binding) || message->id != question ||
        std::ranges::find(servers, from) == servers.end())
        return false;
    const std::optional<NetAddress> seen = message->Address(StunAttribute::XorMappedAddress);
    if (seen) TakeAddress(*seen, from, now);
    return true;
}

void StunSurvey::TakeAddress(const NetAddress& seen, const NetAddress& from, uint64_t now) {
    if (!seenAs) {
        seenAs = seen;
        firstToAnswer = from;
        firstAnswerAt = now;
        changed = told;
    } else if (told && from == firstToAnswer && seen != seenAs) {
        std::fprintf(stderr, "online: the internet sees this machine at %s now (it was %s)\n",
                     Ipv4Text(seen).c_str(), Ipv4Text(*seenAs).c_str());
        seenAs = seen;
        // A strict network's address is of no use to others anyway.
        changed = changed || network != Network::Strict;
    }
    seenBy.resize(servers.size());
    for (size_t i = 0; i < servers.size(); ++i) {
        if (servers[i] == from) seenBy[i] = seen;
    }
    Judge();
}

void StunSurvey::Judge() {
    if (network != Network::Unknown || seenBy.size() < 2 || !seenBy[0] || !seenBy[1]) return;
    const bool same = seenBy[0] == seenBy[1];
    network = same ? Network::KeepsOneAddress : Network::Strict;
    std::fprintf(stderr, "online: the network %s (STUN: %s, %s)\n",
                 same ? "keeps one address"
                      : "looks strict: each server saw another port, so direct connections may "
                        "fail (the router's forward or the relay will be needed)",
                 Ipv4Text(*seenBy[0]).c_str(), Ipv4Text(*seenBy[1]).c_str());
}

size_t StunSurvey::Answered() const {
    return static_cast<size_t>(
        std::ranges::count_if(seenBy, [](const auto& seen) { return seen.has_value(); }));
}

}  // namespace port
