// What a developer can ask to see of the VDP1's work, by debug switches.
#pragma once

#include <cstdint>

namespace trevask::video {

struct Vdp1State;

// Called at the end of each pass, before it is counted.
void ReportPass(const Vdp1State& vdp1, uint32_t screenWidth, uint32_t screenHeight);

}  // namespace trevask::video
