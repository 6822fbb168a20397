#include "runtime/lift.h"

namespace trevask {
namespace {

std::deque<Lift> g_lifts;

}  // namespace

void RegisterLifts(const Lift* lifts, size_t count) {
    g_lifts.insert(g_lifts.end(), lifts, lifts + count);
}

const std::deque<Lift>& RegisteredLifts() { return g_lifts; }

uint64_t LiftHash(const uint8_t* bytes, size_t count) {
    uint64_t hash = 0xCBF29CE484222325;
    for (size_t i = 0; i < count; ++i) hash = (hash ^ bytes[i]) * 0x100000001B3;
    return hash;
}

}  // namespace trevask
