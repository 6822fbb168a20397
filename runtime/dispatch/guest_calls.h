// Runs translated code, and its guest calls as native calls.
#pragma once

#include <cstdint>
#include <utility>

#include "runtime/dispatch/code/code_matches.h"
#include "runtime/dispatch/dispatcher_state.h"
#include "runtime/dispatch/interpreted_code.h"

namespace trevask {

// Brings the counts of runs and of calls up to date.
void CountCalls(DispatcherState& state);

// What follows is inline since every turn of a processor begins and ends with it: a frame that is
// run again takes a twentieth less.

// A stopped function says where it can be taken up.
inline void KeepStopped(CallRecord& calls, machine::SH2& cpu, DispatchEntry* entry) {
    if (cpu.resumeEntry == 0) return;
    calls.pending = entry;
    calls.pendingIndex = std::exchange(cpu.resumeEntry, 0) - 1;
    calls.pendingPc = cpu.PC;
}

inline void Run(DispatcherState& state, machine::SH2& cpu, const Start& start, uint64_t deadline) {
    if (start.entry->function && state.options.mode == kNativeCode) [[likely]] {
        start.entry->function(cpu, deadline, start.index);
    } else {
        Interpret(state, cpu, start, deadline);
    }
}

inline void RunEntry(DispatcherState& state, machine::SH2& cpu, const Start& start,
                     uint64_t deadline) {
    g_nativeCalls.running[0] = start.entry;
    cpu.resumeEntry = 0;
    Run(state, cpu, start, deadline);
    if (g_nativeCalls.unfinished != 0) [[unlikely]]
        FinishBlock(state, cpu);
    CallRecord& calls = state.RecordOf(cpu).calls;
    KeepStopped(calls, cpu, start.entry);
    uint32_t& abandoned = g_nativeCalls.abandoned;
    while (abandoned != 0) calls.returns.Push(state.callers[--abandoned]);
}

// What waits at the processor's PC: a function stopped midway, or the caller of a routine that has
// returned. No entry when there is neither, or when its code is no longer there.
inline Start TakeUp(DispatcherState& state, machine::SH2& cpu) {
    CallRecord& calls = state.RecordOf(cpu).calls;
    DispatchEntry* const stopped = std::exchange(calls.pending, nullptr);
    if (stopped && calls.pendingPc == cpu.PC && EntryCodeMatches(state, *stopped)) {
        ++state.counters.functionsTakenUp;
        return {stopped, calls.pendingIndex};
    }
    ReturnItem item;
    if (calls.returns.Take(cpu.PC, item) && EntryCodeMatches(state, *item.caller)) {
        ++state.counters.callersTakenUp;
        return {item.caller, item.entryIndex};
    }
    return {};
}

}  // namespace trevask
