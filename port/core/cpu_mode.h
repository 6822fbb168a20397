// What carries out the guest's code, as --cpu asks.
#pragma once

#include "port/core/options.h"
#include "runtime/dispatch/attach.h"

namespace trevask::machine {
class Machine;
}

namespace port {

// To be called once the board is reset. `start` holds what the command line has no say in.
void StartProcessors(trevask::machine::Machine& machine, const Options& options,
                     trevask::Options start);

}  // namespace port
