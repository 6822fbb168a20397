#include "port/online/relay_socket.h"

#include <algorithm>

namespace port {
namespace {

constexpr size_t kMostHeard = 64;

bool Contains(const std::vector<NetAddress>& addresses, const NetAddress& address) {
    return std::ranges::find(addresses, address) != addresses.end();
}

}  // namespace

void RelaySocket::Send(const NetAddress& to, std::span<const uint8_t> datagram) {
    direct.Send(to, datagram);
}

void RelaySocket::SendRelayed(const NetAddress&, std::span<const uint8_t>) {}

int RelaySocket::Receive(std::span<uint8_t> buffer, NetAddress& from) {
    const int length = direct.Receive(buffer, from);
    if (length >= 0 && heardDirectly.size() < kMostHeard && !Contains(heardDirectly, from))
        heardDirectly.push_back(from);
    return length;
}

bool RelaySocket::Through(const NetAddress&) const { return false; }
void RelaySocket::KeepRoad(const NetAddress&) {}
void RelaySocket::Permit(const NetAddress&) {}
bool RelaySocket::HeardThrough(const NetAddress&) const { return false; }
bool RelaySocket::HeardDirectly(const NetAddress& peer) const {
    return Contains(heardDirectly, peer);
}
bool RelaySocket::RelayReady() const { return false; }

}  // namespace port
