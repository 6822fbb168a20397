// The release that both programs belong to. Two players need the same one.
#pragma once

namespace ostrel {

inline constexpr char kVersion[] = "0.4.0";

}  // namespace ostrel
