// Armour that stays on or is off, and gauges that fill again.
#pragma once

namespace trevask {
struct Guest;
}

namespace kr::training {

void SwitchArmour(trevask::Guest& guest);
// At the moment when it is due.
void RefillGauge(trevask::Guest& guest, int player);

}  // namespace kr::training
