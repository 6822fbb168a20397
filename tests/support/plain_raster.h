// A slow VDP1 to compare the fast one with: it takes every step of every line, one at a time, and
// asks each question anew at every point.
#pragma once

#include "runtime/video/vdp1_raster.h"

namespace trevask::test {

void PlainRasterCommand(const video::DrawTarget& target, const video::Command& command);

}  // namespace trevask::test
