#include "port/online/time_sync.h"

#include <algorithm>

namespace port {

void TimeSync::Ran(uint64_t frame, uint64_t peerFrame) {
    constexpr double kSmoothing = 0.95;
    const double advantage = static_cast<double>(frame) - static_cast<double>(peerFrame);
    ownAdvantage = kSmoothing * ownAdvantage + (1 - kSmoothing) * advantage;
}

bool TimeSync::HoldsBack(uint64_t frame) {
    constexpr uint64_t kFramesBetween = 60;
    constexpr double kMostTicks = 8;
    if (frame == lastWaited) return false;
    if (frame % kFramesBetween == 0 && waitTicks == 0)
        waitTicks =
            static_cast<int>(std::clamp((ownAdvantage - peerAdvantage) / 2, 0.0, kMostTicks));
    if (waitTicks == 0) return false;
    --waitTicks;
    lastWaited = frame;
    return true;
}

}  // namespace port
