#include "runtime/dispatch/code_check.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace trevask {
namespace {

constexpr uint32_t kCodeLine = 64;

bool SameCode(const DispatchEntry& entry) {
    if (std::memcmp(entry.memory, entry.code, entry.length) != 0) return false;
    if (!entry.functionRecord) return true;
    const FunctionEntry* const entries = entry.functionRecord->entries;
    return std::all_of(entries + 1, entries + entry.functionRecord->entryCount,
                       [&entry](const FunctionEntry& part) {
                           return std::memcmp(entry.memory + part.offset, part.code, part.length) ==
                                  0;
                       });
}

// A lift knows its code by the fingerprint until it has seen it once.
bool FindLiftedCode(DispatchEntry& entry) {
    if (LiftHash(entry.memory, entry.length) != entry.lift->fingerprint) return false;
    entry.codeCopy.assign(entry.memory, entry.memory + entry.length);
    entry.code = entry.codeCopy.data();
    return true;
}

void ReportUnnoticed(DispatcherState& state, const DispatchEntry& entry) {
    constexpr uint64_t kMostMessages = 8;
    if (++state.counters.unnoticedChanges > kMostMessages) return;
    std::fprintf(stderr, "trevask: code at %08X changed without a write being noticed\n",
                 entry.address);
}

}  // namespace

bool CompareCode(DispatcherState& state, DispatchEntry& entry) {
    const bool same = entry.code ? SameCode(entry) : FindLiftedCode(entry);
    ++state.counters.comparisons;
    // The complement never equals the epoch, so that the next check compares again.
    const uint64_t epoch = state.checksAlways ? ~machine::g_codeEpoch : machine::g_codeEpoch;
    if (state.verifies && entry.checkedEpoch == epoch && same != entry.checkedResult) {
        ReportUnnoticed(state, entry);
    }
    entry.checkedEpoch = epoch;
    entry.checkedResult = same;
    return same;
}

void TrackCode(DispatcherState& state, const uint8_t* memory, uint32_t length) {
    const size_t first = static_cast<size_t>(memory - machine::g_codeBase);
    if (length == 0 || first >= state.codeMap.size() * kCodeLine) return;
    std::fill(&state.codeMap[first / kCodeLine],
              &state.codeMap[(first + length - 1) / kCodeLine] + 1, uint8_t{1});
}

}  // namespace trevask
