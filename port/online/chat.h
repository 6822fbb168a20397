// Lines of text between the two players: each arrives once, and in order.
#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "port/online/net_packets.h"

namespace port {

class Chat {
  public:
    void Say(std::string_view text);
    // The lines that the other side hasn't confirmed, when it is time to send them (again).
    std::vector<Packet> Due(uint64_t now);
    void TakeReceipt(const Receipt& receipt);

    // Gives the receipt to answer with.
    Receipt TakeLine(const ChatLine& line);
    // What was heard since the last call.
    std::vector<std::string> TakeHeard();

  private:
    std::deque<ChatLine> unconfirmed;
    uint32_t nextOut = 0, nextIn = 0;
    uint64_t lastSent = 0;
    std::deque<std::string> heard;
};

}  // namespace port
