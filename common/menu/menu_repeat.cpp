#include "common/menu/menu_repeat.h"

#include <utility>

#include "common/menu/menu_model.h"

namespace ostrel {
namespace {

constexpr uint32_t kDirections = kMenuUp | kMenuDown | kMenuLeft | kMenuRight;
// Frames after the press: the first repeat, then every fourth, and in the end every second.
constexpr int kFirst = 18, kSlowEvery = 4, kFast = 60, kFastEvery = 2;

bool Repeats(int frames) {
    if (frames >= kFast) return (frames - kFast) % kFastEvery == 0;
    return frames >= kFirst && (frames - kFirst) % kSlowEvery == 0;
}

}  // namespace

uint32_t MenuRepeat::Step(uint32_t nowHeld) {
    const uint32_t before = std::exchange(held, nowHeld);
    const uint32_t fresh = nowHeld & ~before;
    const uint32_t pressedBefore =
        std::exchange(pressed, (pressed | fresh) & nowHeld & kDirections);
    if (fresh != 0 || pressed == 0 || pressed != pressedBefore) {
        frames = 0;
        return fresh;
    }
    return Repeats(++frames) ? pressed : 0;
}

}  // namespace ostrel
