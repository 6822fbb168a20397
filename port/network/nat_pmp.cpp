#include "port/network/nat_pmp.h"

#include <algorithm>
#include <array>
#include <poll.h>

#include "runtime/bytes.h"

namespace port::portmap {
namespace {

enum Opcode : uint8_t { kAskOutside = 0, kMapUdp = 1, kAnswers = 0x80 };

constexpr size_t kOutsideAnswerBytes = 12, kMapAnswerBytes = 16;

// A lifetime of 0 removes the forward.
std::array<uint8_t, 12> MapRequest(int port, int outsidePort, uint32_t seconds) {
    std::array<uint8_t, 12> request = {0, kMapUdp};
    trevask::Store16(&request[4], static_cast<uint16_t>(port));
    trevask::Store16(&request[6], static_cast<uint16_t>(outsidePort));
    trevask::Store32(&request[8], seconds);
    return request;
}

}  // namespace

NatPmp::NatPmp(int port, uint16_t routerPort) : port(port), routerPort(routerPort) {
    socket.Open(UdpSocket::Kind::Ipv4, 0);
}

void NatPmp::AddGateway(uint32_t ipv4) {
    const NetAddress address = NetAddress::OfIpv4(ipv4, routerPort);
    if (std::ranges::find(gateways, address, &Gateway::address) == gateways.end())
        gateways.push_back({.address = address});
}

void NatPmp::Ask() {
    constexpr std::array<uint8_t, 2> kOutsideRequest = {0, kAskOutside};
    for (const Gateway& gateway : gateways) {
        if (!gateway.outside) socket.Send(gateway.address, kOutsideRequest);
        socket.Send(gateway.address, MapRequest(port, port, kLeaseSeconds));
    }
}

void NatPmp::TakeAnswers() {
    std::array<uint8_t, 64> buffer;
    NetAddress from;
    for (int length; (length = socket.Receive(buffer, from)) >= 0;) {
        const auto gateway = std::ranges::find(gateways, from, &Gateway::address);
        if (gateway != gateways.end())
            TakeAnswer(*gateway, std::span(buffer).first(static_cast<size_t>(length)));
    }
}

void NatPmp::TakeAnswer(Gateway& gateway, std::span<const uint8_t> answer) {
    if (answer.size() < 8 || answer[0] != 0) return;
    const uint16_t result = trevask::Load16(&answer[2]);
    if (answer[1] == (kAnswers | kAskOutside) && answer.size() >= kOutsideAnswerBytes) {
        const uint32_t address = trevask::Load32(&answer[8]);
        if (result == 0 && ReachOf(address) != Ipv4Reach::Nowhere) gateway.outside = address;
    } else if (answer[1] == (kAnswers | kMapUdp) && answer.size() >= kMapAnswerBytes) {
        if (trevask::Load16(&answer[8]) != port) return;
        gateway.result = result;
        if (result == 0) {
            gateway.outsidePort = trevask::Load16(&answer[10]);
            gateway.leaseSeconds = trevask::Load32(&answer[12]);
        }
    }
    gateway.answered = true;
}

Mapping NatPmp::MappingOf(const Gateway& gateway) const {
    Mapping mapping;
    mapping.made = true;
    mapping.method = kNatPmp;
    mapping.router = gateway.address;
    mapping.insidePort = port;
    mapping.outsidePort = gateway.outsidePort;
    mapping.leaseSeconds = gateway.leaseSeconds;
    if (gateway.outside) mapping.SetOutside(*gateway.outside);
    return mapping;
}

std::optional<Mapping> NatPmp::Whole() const {
    for (const Gateway& gateway : gateways) {
        if (gateway.outsidePort != 0 && gateway.outside) return MappingOf(gateway);
    }
    return {};
}

std::optional<Mapping> NatPmp::Half() const {
    const auto gateway = std::ranges::find_if(
        gateways, [](const Gateway& candidate) { return candidate.outsidePort != 0; });
    return gateway != gateways.end() ? std::optional(MappingOf(*gateway)) : std::nullopt;
}

bool NatPmp::Hopeful() const {
    return std::ranges::any_of(
        gateways, [](const Gateway& gateway) { return gateway.answered && gateway.result == 0; });
}

std::string NatPmp::WhyNot() const {
    if (gateways.empty()) return "";
    for (const Gateway& gateway : gateways) {
        if (gateway.result != 0)
            return "NAT-PMP: the router said no (result " + std::to_string(gateway.result) + ")";
    }
    return std::ranges::any_of(gateways, &Gateway::answered) ? "" : "NAT-PMP: no answer";
}

void RemoveNatPmp(const Mapping& mapping) {
    constexpr int kMostWaitMs = 250;
    UdpSocket socket("the router's");
    if (!socket.Open(UdpSocket::Kind::Ipv4, 0)) return;
    socket.Send(mapping.router, MapRequest(mapping.insidePort, 0, 0));
    pollfd answer = {.fd = socket.Descriptor(), .events = POLLIN, .revents = 0};
    poll(&answer, 1, kMostWaitMs);
}

}  // namespace port::portmap
