// What a developer watches of a running game: guest words as they change, and work RAM frame by
// frame.
#pragma once

#include <cstdint>
#include <cstdio>
#include <vector>

namespace trevask::machine {
class Machine;
}

namespace port {

// Set by TREVASK_PEEK, a list of guest addresses, and TREVASK_RAM_TRACE, PATH[:FROM[:EVERY]].
class Probes {
  public:
    Probes();
    ~Probes();
    Probes(const Probes&) = delete;
    Probes& operator=(const Probes&) = delete;

    // Before a frame: prints the watched words when one of them has changed.
    void Peek(trevask::machine::Machine& machine, uint64_t frame);
    // After a frame.
    void Trace(const trevask::machine::Machine& machine, uint64_t frame);

  private:
    struct Watched {
        uint32_t address;
        uint32_t printed;
    };
    std::vector<Watched> watched;
    std::FILE* trace = nullptr;
    uint64_t traceFrom = 0, traceEvery = 1;
};

}  // namespace port
