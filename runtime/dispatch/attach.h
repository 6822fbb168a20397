// Binds translated code to a board.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace trevask {
namespace machine {
class Machine;
}

enum RunMode : int32_t {
    kSteppedCode,      // Translated code that can be entered anywhere, block by block.
    kInterpretedCode,  // The interpreter, block by block.
    kNativeCode,       // Translated code in whole functions; guest calls are native calls.
    kReferenceCode     // The interpreter in exactly the same steps.
};

struct Options {
    int32_t mode = kNativeCode;
    std::string blockDatabase = {};  // To be extended with the blocks of this run; empty for none.
    bool statistics = false;         // Printed at the end.
    std::vector<uint32_t> syncPoints = {};          // Where the processors are brought together.
    std::vector<std::string> refusedRewrites = {};  // The game's own routines run instead.
    bool watchesRewrites = false;  // A call now and then is compared with the game's own routine.
};

// To be called once the board is reset. Replaces what was attached before.
void Attach(machine::Machine& machine, const Options& options);

}  // namespace trevask
