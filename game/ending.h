#pragma once

#include <cstdint>

namespace trevask {

// The song's volume, 0 to 15, with that many frames of the ending's last picture left.
uint8_t EndingVolume(uint32_t framesLeft);

}  // namespace trevask
