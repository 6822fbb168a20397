#include "port/network/net_address.h"

#include <algorithm>
#include <arpa/inet.h>
#include <span>

#include "common/text.h"

namespace port {
namespace {

constexpr std::array<uint8_t, 12> kIpv4Prefix = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0xFF};

struct Network {
    uint32_t address;
    int prefixLength;
};

constexpr Network kPrivateNetworks[] = {
    {0x0A000000, 8},   // 10.0.0.0
    {0x64400000, 10},  // 100.64.0.0, behind a provider's own router
    {0x7F000000, 8},   // 127.0.0.0, this machine
    {0xA9FE0000, 16},  // 169.254.0.0, link-local
    {0xAC100000, 12},  // 172.16.0.0
    {0xC0A80000, 16},  // 192.168.0.0
};

}  // namespace

NetAddress NetAddress::OfIpv4(uint32_t ipv4, uint16_t port) {
    NetAddress address;
    auto byte = std::ranges::copy(kIpv4Prefix, address.ip.begin()).out;
    for (int shift = 24; shift >= 0; shift -= 8) *byte++ = static_cast<uint8_t>(ipv4 >> shift);
    address.port = port;
    return address;
}

std::optional<uint32_t> NetAddress::Ipv4() const {
    if (!std::ranges::equal(kIpv4Prefix, std::span(ip).first<kIpv4Prefix.size()>())) return {};
    uint32_t ipv4 = 0;
    for (const uint8_t byte : std::span(ip).last<4>()) ipv4 = ipv4 << 8 | byte;
    return ipv4;
}

Ipv4Reach ReachOf(uint32_t ipv4) {
    constexpr uint32_t kFirst = 0x01000000, kFirstMulticast = 0xE0000000;
    if (ipv4 < kFirst || ipv4 >= kFirstMulticast) return Ipv4Reach::Nowhere;
    const bool isPrivate = std::ranges::any_of(kPrivateNetworks, [ipv4](const Network& network) {
        return (ipv4 ^ network.address) >> (32 - network.prefixLength) == 0;
    });
    return isPrivate ? Ipv4Reach::Private : Ipv4Reach::Public;
}

std::string Ipv4Text(uint32_t ipv4) {
    return ostrel::Format("%u.%u.%u.%u", ipv4 >> 24, ipv4 >> 16 & 0xFF, ipv4 >> 8 & 0xFF,
                          ipv4 & 0xFF);
}

std::optional<uint32_t> ParseIpv4(const std::string& text) {
    in_addr address;
    if (inet_pton(AF_INET, text.c_str(), &address) != 1) return {};
    return ntohl(address.s_addr);
}

std::string Ipv4Text(const NetAddress& address) {
    return Ipv4Text(address.Ipv4().value_or(0)) + ":" +
           std::to_string(address.Ipv4() ? address.port : 0);
}

bool OnHomeNetwork(const NetAddress& address) {
    const std::optional<uint32_t> ipv4 = address.Ipv4();
    return ipv4 && ReachOf(*ipv4) != Ipv4Reach::Public;
}

bool MayBeOneMachines(const NetAddress& a, const NetAddress& b) {
    constexpr size_t kNetworkBytes = 8;
    if (a.Ipv4() || b.Ipv4()) return OnHomeNetwork(a) && OnHomeNetwork(b);
    return std::ranges::equal(std::span(a.ip).first<kNetworkBytes>(),
                              std::span(b.ip).first<kNetworkBytes>());
}

}  // namespace port
