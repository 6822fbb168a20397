#include "game/training/throw_range.h"

#include <cmath>
#include <numbers>

#include "game/guest_places.h"
#include "game/ram_access.h"

namespace kr::training {
namespace {

using trevask::Fighter, trevask::kFighters;
using trevask::Ram16, trevask::Ram32, trevask::Ram8, trevask::RamLength;

constexpr int kTurn = 65536, kThirtyDegrees = 5460;

bool Within30Degrees(int angle) {
    return static_cast<uint16_t>(angle + kThirtyDegrees) <= 2 * kThirtyDegrees;
}

const char* Verdict(uint32_t thrower, uint32_t other, const ThrowTest& test, bool fromBehind) {
    constexpr uint32_t kOutOfReach = 0x4003C010, kOnHisFeet = 0x4003604, kInTheAir = 0x10;
    const uint32_t othersFlags = Ram32(other + Fighter::kMoveFlags);
    if (test.ok) return "OK";
    if (othersFlags & kOutOfReach || !(othersFlags & kOnHisFeet)) return "NO";
    if (Ram32(thrower + Fighter::kMoveFlags) & kInTheAir) return "NO";
    if (Ram8(trevask::kThrowsWait) != 0) return "WAIT";
    if (test.distance > test.reach) return "FAR";

    const int toOther = Ram16(thrower + Fighter::kAngleToOther);
    const bool facesOther = Within30Degrees(Ram16(thrower + Fighter::kAngle) - toOther);
    const bool isFaced = Within30Degrees(Ram16(other + Fighter::kAngle) - toOther - kTurn / 2);
    return facesOther && (fromBehind || isFaced) ? "NO" : "TURNED";
}

}  // namespace

ThrowTest ThrowCheck(int player) {
    constexpr float kFromBehind = 1.4f, kHardToReach = 1.6f, kUsual = 1.7f;
    const uint32_t thrower = kFighters[player], other = kFighters[1 - player];
    const bool fromBehind =
        Within30Degrees(Ram16(other + Fighter::kAngle) - Ram16(thrower + Fighter::kAngleToOther));
    const bool hard = Ram8(other + Fighter::kThrowFlags) & Fighter::kHardToReach;
    ThrowTest test;
    test.ok = Ram32(thrower + Fighter::kThrowsNow) & Fighter::kThrowHappens;
    test.distance = RamLength(thrower + Fighter::kDistance);
    test.reach = fromBehind ? kFromBehind : hard ? kHardToReach : kUsual;
    test.text = Verdict(thrower, other, test, fromBehind);
    return test;
}

std::vector<GroundPoint> ThrowArc(int player, bool spokes, float reach) {
    constexpr float kUnit = 2 * std::numbers::pi_v<float> / kTurn;
    constexpr float kHalf = kThirtyDegrees * kUnit;
    constexpr int kSteps = 6;  // To either side.
    constexpr float kFirst = 0.3f, kApart = 0.2f, kBeforeArc = 0.05f;
    const uint32_t fighter = kFighters[player];
    const float x = RamLength(fighter + Fighter::kGroundX);
    const float z = RamLength(fighter + Fighter::kGroundZ);
    const auto facing = static_cast<int16_t>(Ram16(fighter + Fighter::kAngle));
    const float ahead = static_cast<float>(facing + kTurn / 4) * kUnit;

    std::vector<GroundPoint> points;
    const auto add = [&](float angle, float distance) {
        points.push_back({x + std::cos(angle) * distance, z + std::sin(angle) * distance});
    };
    for (int step = -kSteps; step <= kSteps; ++step) {
        add(ahead + kHalf * static_cast<float>(step) / kSteps, reach);
    }
    if (!spokes) return points;
    for (int i = 0;; ++i) {
        const float distance = kFirst + kApart * static_cast<float>(i);
        if (distance >= reach - kBeforeArc) break;
        add(ahead - kHalf, distance);
        add(ahead + kHalf, distance);
    }
    return points;
}

}  // namespace kr::training
