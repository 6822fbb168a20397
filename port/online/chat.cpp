#include "port/online/chat.h"

#include <utility>

namespace port {
namespace {

constexpr uint64_t kResendMs = 250;
constexpr size_t kMostHeard = 100;  // Nobody may be reading.

}  // namespace

void Chat::Say(std::string_view text) {
    std::string line = CleanText(text, kMostChatLetters);
    if (line.empty()) return;
    unconfirmed.push_back({nextOut++, std::move(line)});
    lastSent = 0;
}

std::vector<Packet> Chat::Due(uint64_t now) {
    std::vector<Packet> packets;
    if (unconfirmed.empty() || now - lastSent < kResendMs) return packets;
    for (const ChatLine& line : unconfirmed) packets.push_back(line.Write());
    lastSent = now;
    return packets;
}

void Chat::TakeReceipt(const Receipt& receipt) {
    while (!unconfirmed.empty() && unconfirmed.front().number < receipt.count)
        unconfirmed.pop_front();
}

Receipt Chat::TakeLine(const ChatLine& line) {
    if (line.whole && line.number == nextIn) {
        ++nextIn;
        if (!line.text.empty()) heard.push_back(line.text);
        if (heard.size() > kMostHeard) heard.pop_front();
    }
    return {nextIn};
}

std::vector<std::string> Chat::TakeHeard() {
    const std::deque<std::string> lines = std::exchange(heard, {});
    return {lines.begin(), lines.end()};
}

}  // namespace port
