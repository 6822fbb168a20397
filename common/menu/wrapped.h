#pragma once

namespace ostrel {

// Goes round at both ends of 0 to count - 1.
constexpr int Wrapped(int value, int count) { return (value % count + count) % count; }

}  // namespace ostrel
