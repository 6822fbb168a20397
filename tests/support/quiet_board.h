// A reset board whose processors sleep, so that only the test and the hardware's own timing act.
#pragma once

#include <memory>

#include "runtime/machine/machine.h"

namespace trevask::machine {

inline std::unique_ptr<Machine> QuietBoard() {
    auto board = std::make_unique<Machine>();
    board->Reset(true);
    board->master.sleeping = 1;
    board->slave.sleeping = 1;
    return board;
}

}  // namespace trevask::machine
