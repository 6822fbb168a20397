// What carries out the guest's code, as --cpu asks.
#pragma once

#include "port/core/options.h"

namespace trevask::machine {
class Machine;
}

namespace port {

// To be called once the board is reset.
void StartProcessors(trevask::machine::Machine& machine, const Options& options);

}  // namespace port
