// The exchange with a relay server (TURN, RFC 5766): an address on the relay is had, kept, and
// opened to peers. The datagrams to and from the server are its owner's to carry.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "port/network/stun_message.h"

namespace port {

class TurnClient {
  public:
    enum class State { Off, Allocating, Allocated, Stopped };

    // Asks for an address, also after it was stopped. Peers that were allowed stay so.
    void Start(std::string user, std::string password, uint64_t now);
    // What the server has to be sent now.
    std::vector<Packet> Due(uint64_t now);

    struct Delivery {
        NetAddress from;
        PacketBytes bytes;  // Of the datagram that was taken.
    };
    // Takes a datagram of the server. What a peer sent comes out.
    std::optional<Delivery> Take(PacketBytes datagram, uint64_t now);

    // Has the relay let in what this address sends.
    void Allow(uint32_t ipv4);
    // Whether the relay, which stands on the internet or in the same private network, can send
    // there.
    bool Reaches(uint32_t ipv4) const;
    // The datagram by which the server passes these bytes on.
    static Packet Wrap(const NetAddress& peer, PacketBytes bytes);

    State state = State::Off;
    std::optional<NetAddress> relayed;  // This side's address on the relay.
    std::string stopReason;
    uint64_t startedAt = 0;

  private:
    struct Request {
        StunType type;
        std::vector<uint32_t> peers;  // That are to be let in.
        TransactionId id;
        Packet message;
        std::string nonce;
        uint64_t firstSentAt, sentAt;
    };

    void Ask(StunType type, std::vector<uint32_t> peers, uint64_t now);
    bool Asks(StunType type) const;
    void Repeat(uint64_t now);
    void Renew(uint64_t now);
    void RenewPermissions(uint64_t now);
    void TakeAnswer(const Request& request, const StunMessage& answer, uint64_t now);
    void TakeChallenge(const Request& request, const StunMessage& answer, uint64_t now);
    void Stop(std::string reason);

    std::string user, password;
    // As the server last gave them, and the key that they make.
    std::string realm, nonce;
    std::array<uint8_t, 16> key = {};
    int challenges = 0;  // Since the last success.

    std::vector<Request> requests;  // Without an answer yet.
    std::vector<Packet> outgoing;

    std::vector<uint32_t> allowed;
    bool allowedMore = false;
    uint64_t permittedAt = 0, refreshedAt = 0, keptAliveAt = 0;
};

}  // namespace port
