// The training aids' texts.
#pragma once

#include <vector>

#include "runtime/hud_data.h"

namespace kr::training {

std::vector<trevask::HudLine> Readouts();

}  // namespace kr::training
