#include "port/online/connection.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "port/online/net_game.h"

namespace port {
namespace {

constexpr int kLastWordRepeats = 3;
constexpr uint64_t kHintEveryMs = 2000;
constexpr uint64_t kHintLastsMs = 5000;

}  // namespace

Connection::Connection(const NetSettings& settings, NetClock clock, NetTasks tasks)
    : clock(std::move(clock)),
      settings(settings),
      socket(settings.relay == NetSettings::Relay::Only),
      introduction(this->settings, socket, std::move(tasks)),
      outbox(socket, this->settings),
      buffer(kMostPacketBytes) {}

bool Connection::Begin(const NetGame& game, std::string& error) {
    if (!socket.direct.Open(settings.host ? settings.port : 0, error)) return false;
    const bool ipv4Only = socket.direct.OpenKind() == UdpSocket::Kind::Ipv4;
    std::fprintf(stderr, "online: the game's UDP socket: port %d, %s\n", socket.direct.LocalPort(),
                 ipv4Only ? "IPv4" : "IPv6 with IPv4");
    if (!introduction.Begin({game.GameId(), game.GameName(), game.BuildHash()}, Now(), error))
        return false;
    std::fprintf(stderr, "online: %s\n", introduction.statusText.c_str());
    return true;
}

uint64_t Connection::Now() const {
    constexpr uint64_t kNanosecondsPerMs = 1'000'000;
    return clock() / kNanosecondsPerMs;
}

void Connection::Send(const Packet& packet) {
    if (peer) SendTo(*peer, packet);
}

void Connection::SendLast(const Packet& packet) {
    for (int i = 0; peer && i < kLastWordRepeats; ++i) socket.Send(*peer, packet);
}

std::optional<Connection::Arrival> Connection::Receive() {
    const uint64_t now = Now();
    socket.Tick(now);
    introduction.reachability.KeepForward(now);
    NetAddress from;
    for (int length; (length = socket.Receive(buffer, from)) >= 0;) {
        const PacketBytes datagram = PacketBytes(buffer).first(static_cast<size_t>(length));
        if (introduction.reachability.stun.Take(datagram, from, now)) continue;
        if (const std::optional<PacketKind> kind = KindOf(datagram))
            return Arrival{*kind, datagram, from};
    }
    return {};
}

bool Connection::RelayMayHelp(uint64_t triedSince) const {
    constexpr uint64_t kDirectlyMs = 3000;
    return settings.relay == NetSettings::Relay::Only || Now() - triedSince > kDirectlyMs;
}

void Connection::TakeRelayHint() {
    const bool first = !hintHeardAt;
    hintHeardAt = Now();
    if (first) SayReached();
}

bool Connection::HintIsFresh() const { return hintHeardAt && Now() - *hintHeardAt < kHintLastsMs; }

bool Connection::Relayed() const { return peer && (socket.Through(*peer) || HintIsFresh()); }

void Connection::WatchRelay() {
    if (!Relayed()) return;
    if (socket.Through(*peer) && Now() - hintSentAt >= kHintEveryMs) {
        hintSentAt = Now();
        Send(WritePacket(PacketKind::RelayHint));
    }
    if (relaySaid) return;
    relaySaid = true;
    std::fprintf(stderr, "online: the match goes through a relay\n");
    SayReached();
}

std::string Connection::Road() const {
    if (socket.Through(*peer)) return "through this side's relay";
    if (HintIsFresh())
        return "directly to the other side's relay address (its side found no direct way)";
    if (!settings.host && introduction.joinCode.empty()) return "directly, at the address typed";

    const std::vector<NetAddress>& given = introduction.peerAddresses;
    const char* origin = "";
    if (!given.empty()) {
        origin = std::ranges::find(given, *peer) != given.end()
                     ? " the service gave"
                     : " the service didn't give (its strict router's own port for this side)";
    }
    return std::string("directly, at ") +
           (OnHomeNetwork(*peer) ? "a home network's address" : "an internet address") + origin;
}

void Connection::SayReached() {
    std::string reached = Road();
    if (socket.HeardDirectly(*peer)) {
        reached += "; its packets come directly";
    } else if (socket.HeardThrough(*peer)) {
        reached += "; its packets come through this side's relay (no direct way answered)";
    }
    if (reached == lastReached) return;
    lastReached = std::move(reached);
    std::fprintf(stderr,
                 "online: the other side is reached %s. This side's ways: internet address %s, "
                 "router's forward %s, relay %s\n",
                 lastReached.c_str(), introduction.reachability.stun.seenAs ? "known" : "unknown",
                 introduction.reachability.forward.ok ? "made" : "none",
                 socket.RelayReady() ? "ready" : "none");
}

}  // namespace port
