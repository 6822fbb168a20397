#include "port/core/cpu_mode.h"

#include <algorithm>
#include <cstdio>
#include <iterator>

#include "runtime/bios/services.h"
#include "runtime/dispatch/block_rules.h"
#include "runtime/machine/machine.h"

namespace port {
namespace {

struct CpuMode {
    const char* name;
    trevask::RunMode mode;
};

constexpr CpuMode kModes[] = {{"native", trevask::kNativeCode},
                              {"free", trevask::kReferenceCode},
                              {"ostrel", trevask::kSteppedCode},
                              {"interp", trevask::kInterpretedCode}};

}  // namespace

void StartProcessors(trevask::machine::Machine& machine, const Options& options,
                     trevask::Options start) {
    if (options.cpuMode == "pure") {
        machine.master.dispatch = machine.slave.dispatch = trevask::hle::ServeBios;
        return;
    }
    start.blockDatabase = options.blockDatabasePath;
    start.statistics = options.stats;
    start.syncPoints = trevask::SyncPoints();
    const auto* chosen = std::ranges::find(kModes, options.cpuMode, &CpuMode::name);
    if (chosen != std::end(kModes)) {
        start.mode = chosen->mode;
    } else {
        std::fprintf(stderr, "Unknown --cpu mode '%s': using native\n", options.cpuMode.c_str());
    }
    trevask::Attach(machine, start);
}

}  // namespace port
