// Packets on their way out. To try a match on a bad network, some are lost here and the others
// wait.
#pragma once

#include <cstdint>
#include <map>
#include <utility>

#include "port/network/relay_socket.h"
#include "port/online/net_packets.h"

namespace port {

struct NetSettings;

class Outbox {
  public:
    Outbox(RelaySocket& socket, const NetSettings& settings) : socket(socket), settings(settings) {}
    // What still waits is sent, or a last word would be lost.
    ~Outbox();
    Outbox(const Outbox&) = delete;
    Outbox& operator=(const Outbox&) = delete;

    void Send(const NetAddress& to, Packet packet, uint64_t now);
    // Sends what has waited long enough.
    void Pump(uint64_t now);

    // Decides over loss and delay. The same start loses the same packets.
    uint64_t randomState = 1;

  private:
    uint32_t Random();

    RelaySocket& socket;
    const NetSettings& settings;
    // By the time when they leave; equal ones in the order in which they came.
    std::multimap<uint64_t, std::pair<NetAddress, Packet>> waiting;
};

}  // namespace port
