#include "port/online/outbox.h"

#include <limits>

#include "port/network/net_settings.h"

namespace port {

Outbox::~Outbox() { Pump(std::numeric_limits<uint64_t>::max()); }

uint32_t Outbox::Random() {
    randomState = randomState * 6364136223846793005 + 1442695040888963407;
    return static_cast<uint32_t>(randomState >> 33);
}

void Outbox::Send(const NetAddress& to, Packet packet, uint64_t now) {
    if (settings.fakeLoss > 0 && static_cast<int>(Random() % 100) < settings.fakeLoss) return;
    int64_t delay = settings.fakeDelay;
    if (settings.fakeJitter > 0) {
        const int64_t jitter = settings.fakeJitter;
        delay += Random() % (2 * jitter + 1) - jitter;
    }
    if (delay <= 0) {
        socket.Send(to, packet);
    } else {
        waiting.emplace(now + static_cast<uint64_t>(delay), std::pair(to, std::move(packet)));
    }
}

void Outbox::Pump(uint64_t now) {
    const auto end = waiting.upper_bound(now);
    for (auto next = waiting.begin(); next != end; ++next)
        socket.Send(next->second.first, next->second.second);
    waiting.erase(waiting.begin(), end);
}

}  // namespace port
