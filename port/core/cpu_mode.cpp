#include "port/core/cpu_mode.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <vector>

#include "runtime/bios/services.h"
#include "runtime/dispatch/attach.h"
#include "runtime/machine/machine.h"

namespace port {
namespace {

struct CpuMode {
    const char* name;
    int32_t mode;  // Of trevask::Options.
};

constexpr CpuMode kModes[] = {{"ostrel", 0}, {"interp", 1}, {"native", 2}, {"free", 3}};

// Hexadecimal addresses, separated by commas and blanks.
std::vector<uint32_t> SyncPoints() {
    const char* text = std::getenv("TREVASK_SYNC_POINTS");
    if (!text) text = "0605CC7C";
    std::vector<uint32_t> points;
    for (char* end = nullptr;; text = end) {
        text += std::strspn(text, ", \t");
        const unsigned long point = std::strtoul(text, &end, 16);
        if (end == text) return points;
        points.push_back(static_cast<uint32_t>(point));
    }
}

}  // namespace

void StartProcessors(trevask::machine::Machine& machine, const Options& options) {
    if (options.cpuMode == "pure") {
        machine.master.dispatch = machine.slave.dispatch = trevask::hle::ServeBios;
        return;
    }
    trevask::Options start = {.blockDatabase = options.blockDatabasePath,
                              .statistics = options.stats,
                              .syncPoints = SyncPoints()};
    const auto* chosen = std::ranges::find(kModes, options.cpuMode, &CpuMode::name);
    if (chosen != std::end(kModes)) {
        start.mode = chosen->mode;
    } else {
        std::fprintf(stderr, "Unknown --cpu mode '%s': using native\n", options.cpuMode.c_str());
    }
    trevask::Attach(machine, start);
}

}  // namespace port
