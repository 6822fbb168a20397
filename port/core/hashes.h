#pragma once

#include <cstdint>

namespace trevask::machine {
class Machine;
}

namespace port {

// Work RAM and registers as one number; picture and sound are left out.
uint32_t GameHash(const trevask::machine::Machine& machine);

}  // namespace port
