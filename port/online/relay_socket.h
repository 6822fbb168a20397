// The socket through which a match talks to the other player.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "port/online/udp_socket.h"

namespace port {

class RelaySocket {
  public:
    void Send(const NetAddress& to, std::span<const uint8_t> datagram);
    // Through this side's relay, or not at all.
    void SendRelayed(const NetAddress& to, std::span<const uint8_t> datagram);
    // The length of the next datagram, -1 when none waits.
    int Receive(std::span<uint8_t> buffer, NetAddress& from);

    // Whether Send reaches this peer through the relay.
    bool Through(const NetAddress& peer) const;
    // Answers this peer from now on by the road on which the last datagram came, even if it is
    // heard on another later: its other end listens on that one alone.
    void KeepRoad(const NetAddress& peer);
    // Has the relay let this peer's datagrams in.
    void Permit(const NetAddress& peer);
    bool HeardThrough(const NetAddress& peer) const;
    bool HeardDirectly(const NetAddress& peer) const;
    bool RelayReady() const;

    UdpSocket direct{"the game's"};

  private:
    std::vector<NetAddress> heardDirectly;
};

}  // namespace port
