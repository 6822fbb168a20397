#include "port/core/probes.h"

#include <algorithm>
#include <cinttypes>
#include <cstdlib>
#include <string>

#include "runtime/machine/machine.h"

namespace port {

Probes::Probes() {
    if (const char* list = std::getenv("TREVASK_PEEK")) {
        constexpr uint32_t kNeverPrinted = 0xDEADBEEF;
        char* end = nullptr;
        for (;; list = end + (*end == ',')) {
            const uint32_t address = static_cast<uint32_t>(std::strtoul(list, &end, 16));
            if (end == list) break;
            watched.push_back({address, kNeverPrinted});
        }
    }
    if (const char* setting = std::getenv("TREVASK_RAM_TRACE")) {
        std::string path = setting;
        if (const size_t colon = path.find(':'); colon != std::string::npos) {
            std::sscanf(path.c_str() + colon + 1, "%" SCNu64 ":%" SCNu64, &traceFrom, &traceEvery);
            traceEvery = std::max<uint64_t>(traceEvery, 1);
            path.resize(colon);
        }
        trace = std::fopen(path.c_str(), "wb");
        if (trace == nullptr) std::fprintf(stderr, "Cannot write '%s'\n", path.c_str());
    }
}

Probes::~Probes() {
    if (trace != nullptr) std::fclose(trace);
}

void Probes::Peek(trevask::machine::Machine& machine, uint64_t frame) {
    bool changed = false;
    for (Watched& word : watched) {
        const uint32_t value = machine.master.Read32(word.address);
        changed |= value != word.printed;
        word.printed = value;
    }
    if (!changed) return;
    std::fprintf(stderr, "peek %6" PRIu64 ":", frame);
    for (const Watched& word : watched) std::fprintf(stderr, " %08X", word.printed);
    std::fputc('\n', stderr);
}

void Probes::Trace(const trevask::machine::Machine& machine, uint64_t frame) {
    if (trace == nullptr || frame < traceFrom || (frame - traceFrom) % traceEvery != 0) return;
    std::fwrite(machine.highRam.data(), 1, machine.highRam.size(), trace);
}

}  // namespace port
