#include "port/online/introduction.h"

#include <algorithm>

#include "common/text.h"

namespace port {
namespace {

// Without the letters and digits that look like another.
constexpr std::string_view kCodeLetters = "23456789ABCDEFGHJKMNPQRSTUVWXYZ";
constexpr size_t kCodeLength = 6;

}  // namespace

std::string ReadCode(std::string_view text) {
    std::string code = ostrel::UpperCase(text);
    std::erase_if(code, [](char letter) { return letter == ' ' || letter == '-'; });
    const bool isCode =
        code.size() == kCodeLength && code.find_first_not_of(kCodeLetters) == std::string::npos;
    return isCode ? code : "";
}

std::string FormatCode(const std::string& code) {
    constexpr size_t kHalf = kCodeLength / 2;
    if (code.size() != kCodeLength) return code;
    return code.substr(0, kHalf) + "-" + code.substr(kHalf);
}

std::string DescribeAddresses(const std::vector<NetAddress>& addresses, std::string_view whose) {
    const auto atHome = std::ranges::count_if(addresses, OnHomeNetwork);
    const auto outside = static_cast<ptrdiff_t>(addresses.size()) - atHome;
    return std::to_string(addresses.size()) + " of " + std::string(whose) +
           (addresses.size() == 1 ? " address (" : " addresses (") + std::to_string(outside) +
           " on the internet, " + std::to_string(atHome) + " on a home network)";
}

bool Introduction::Begin(uint64_t now, std::string& error) {
    if (settings.host) {
        statusText =
            "Waiting for the other player (UDP port " + std::to_string(settings.port) + ")";
        if (settings.HasService()) state = State::Preparing;
        return true;
    }
    joinCode = ReadCode(settings.join);
    if (joinCode.empty()) return JoinAddress(now, error);
    if (!settings.HasService()) {
        error = settings.service.empty()
                    ? "Joining by a code needs the online service, and none is set."
                    : "Joining by a code needs the online service, which --net-service off turned "
                      "off.";
        return false;
    }
    state = State::Preparing;
    statusText = "Joining match " + FormatCode(joinCode);
    return true;
}

bool Introduction::JoinAddress(uint64_t now, std::string& error) {
    std::string host;
    int port = settings.port;
    UdpSocket::Split(settings.join, host, port);
    NetAddress address;
    if (!UdpSocket::Resolve(host, port, address, error)) return false;
    peerAddresses = {address};
    peerAddressesAt = now;
    statusText = "Joining " + host + " (UDP port " + std::to_string(port) + ")";
    return true;
}

bool Introduction::Introduce(uint64_t, bool, std::string& reason) {
    if (state != State::Preparing) return true;
    state = State::Idle;
    if (settings.host) return true;
    reason = "Couldn't reach the online service (is this machine on the internet?).";
    return false;
}

bool Introduction::TakeStun(PacketBytes, const NetAddress&) { return false; }

}  // namespace port
