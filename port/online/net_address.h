// Where a datagram goes to or comes from.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

namespace port {

// One form for every address, so that two of the same peer are always equal, whichever kind of
// socket they came through.
struct NetAddress {
    std::array<uint8_t, 16> ip = {};  // IPv6, or IPv4 as ::ffff:a.b.c.d
    uint16_t port = 0;
    uint32_t scope = 0;  // the network interface that a link-local address belongs to

    static NetAddress OfIpv4(uint32_t ipv4, uint16_t port);
    // Highest byte first: 127.0.0.1 is 0x7F000001. Nothing for an IPv6 address.
    std::optional<uint32_t> Ipv4() const;

    bool operator==(const NetAddress&) const = default;
};

enum class Ipv4Reach { Nowhere, Private, Public };

Ipv4Reach ReachOf(uint32_t ipv4);
// Any but a public IPv4 address; an IPv6 address is on the internet.
bool OnHomeNetwork(const NetAddress& address);

}  // namespace port
