// Binds translated code to a board.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace trevask {
namespace machine {
class Machine;
}

struct Options {
    // 2: translated code runs, and guest calls are native calls.
    // 3: the interpreter does exactly the same.
    // 0: translated code that can be entered anywhere, block by block.
    // 1: the interpreter, block by block.
    int32_t mode = 2;
    std::string blockDatabase = {};  // To be extended with the blocks of this run; empty for none.
    bool statistics = false;         // Printed at the end.
    std::vector<uint32_t> syncPoints = {};  // Where the processors are brought together.
};

// To be called once the board is reset. Replaces what was attached before.
void Attach(machine::Machine& machine, const Options& options);

}  // namespace trevask
