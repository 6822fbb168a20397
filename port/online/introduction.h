// How the joining player finds the host: at the address that was typed, or by a match code.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "port/online/net_packets.h"
#include "port/online/net_settings.h"
#include "port/online/relay_socket.h"

namespace port {

class Introduction {
  public:
    enum class State {
        Idle,       // Nothing to do: an address was typed, or the host waits without the service.
        Preparing,  // Finding out how this machine can be reached.
        Asking,     // The online service.
        Hosting,    // Under a code that somebody may join by.
        Known,      // The other side's addresses came.
    };

    Introduction(const NetSettings& settings, RelaySocket& socket)
        : settings(settings), socket(socket) {}

    // False when the match that was asked for can't be had; `error` says why.
    bool Begin(uint64_t now, std::string& error);
    // One step, every tick until the match is on. False: joining has failed, for `reason`.
    bool Introduce(uint64_t now, bool peerAccepted, std::string& reason);
    // Whether the datagram was an answer about this machine's own address.
    bool TakeStun(PacketBytes datagram, const NetAddress& from);
    // Whether the joining side may call `peerAddresses`.
    bool Settled() const { return state == State::Idle || state == State::Known; }

    State state = State::Idle;
    std::string statusText;  // What the player is told while waiting.
    std::string joinCode;    // As it is sent; empty when an address is joined.
    std::string matchCode;   // Of the hosted match, as it is shown.
    std::string seenAs;      // This machine's address on the internet; empty = unknown.
    enum class Network { Unknown, KeepsOneAddress, Strict } network = Network::Unknown;
    bool routerForwards = false;

    std::vector<NetAddress> peerAddresses;
    uint64_t peerAddressesAt = 0;  // When they came.

  private:
    bool JoinAddress(uint64_t now, std::string& error);

    const NetSettings& settings;
    RelaySocket& socket;
};

// The code that a player typed, as it is sent; empty when the text is no code.
std::string ReadCode(std::string_view text);
// "ABC-DEF"
std::string FormatCode(const std::string& code);

// "3 of the host's addresses (2 on the internet, 1 on a home network)"
std::string DescribeAddresses(const std::vector<NetAddress>& addresses, std::string_view whose);

}  // namespace port
