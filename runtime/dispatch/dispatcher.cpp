#include "runtime/dispatch/dispatcher.h"

#include <algorithm>

#include "runtime/bios/services.h"
#include "runtime/dispatch/block_database.h"
#include "runtime/dispatch/code_check.h"
#include "runtime/dispatch/dispatcher_state.h"
#include "runtime/dispatch/entries.h"
#include "runtime/dispatch/guest_calls.h"
#include "runtime/guest.h"
#include "runtime/machine/machine.h"

namespace trevask {
namespace {

using machine::SH2;

constexpr uint32_t kCodeAddress = 0x07FFFFFE;
constexpr uint32_t kNoCodeAddress = 0xC0000001;  // A PC with any of these bits holds no code.
constexpr uint64_t kSyncPause = 256;             // Cycles

enum class Outcome {
    Ran,
    Paused,  // To give the other processor its turn.
    Nothing  // The interpreter takes the next instruction.
};

Outcome Answered(SH2& cpu) {
    cpu.spinning = 0;
    ++machine::g_activity;
    return Outcome::Ran;
}

// The interpreter may do anything, so the processor is not known to wait any longer.
bool Leave(SH2& cpu, bool ran) {
    if (cpu.irqPending) hle::AcceptInterrupt(cpu);
    Answered(cpu);
    return ran;
}

bool RunLift(DispatcherState& state, SH2& cpu, DispatchEntry& entry) {
    const Lift& lift = *entry.lift;
    bool done;
    if (lift.rewrite != 0 && state.liftCheckPeriod != 0 &&
        state.liftChecks[&lift].calls++ % state.liftCheckPeriod == 0) [[unlikely]] {
        done = CheckLift(state, cpu, lift, state.liftChecks[&lift]);
    } else {
        Guest guest{cpu};
        done = lift.function(guest);
    }
    entry.runCount += done;
    return done;
}

// Tries what stands at the address. When a lift has done the work, there is nothing left to start.
Start FindStart(DispatcherState& state, SH2& cpu, const Place& place, bool& lifted) {
    LoopCache& loop = state.RecordOf(cpu).loop;
    if (loop.pc != cpu.PC) loop.start = {};
    for (DispatchEntry* entry = place.region->chains[place.offset / 2]; entry;
         entry = entry->next) {
        if (!EntryCodeMatches(state, *entry->first)) continue;
        if (!entry->lift) return {entry->first, entry->entryIndex};
        lifted = RunLift(state, cpu, *entry);
        if (lifted) return {};
    }
    if (loop.start.entry) {
        ++state.counters.loopCacheRuns;
        return loop.start;
    }
    return {AddFoundBlock(state, place), 0};
}

// A database also takes the blocks around those that are reached for the first time.
void RecordFirstRun(DispatcherState& state, const Region& region, const Start& start) {
    const DispatchEntry& entry = *start.entry;
    if (entry.position != 0 || start.index != 0) return;
    const uint32_t offset = entry.address - region.base;
    DiscoverBlocks(state, region, offset);
    if (!entry.functionRecord) return;
    for (uint32_t i = 1; i < entry.functionRecord->entryCount; ++i) {
        const int32_t part = entry.functionRecord->entries[i].offset;
        DiscoverBlocks(state, region, offset + static_cast<uint32_t>(part));
    }
}

// Fills the cache of a processor that is back where its last dispatch began.
void RememberLoop(LoopCache& loop, const Start& start, uint32_t pc) {
    if (pc == loop.lastPc) {
        loop.start = start;
        loop.pc = pc;
    }
    loop.lastPc = pc;
}

IdleSnapshot::Registers RegistersOf(const SH2& cpu) {
    return {std::to_array(cpu.R), cpu.PC, cpu.PR, cpu.GBR, cpu.VBR, cpu.MACL, cpu.MACH, cpu.SR};
}

void RecognizeWaiting(IdleSnapshot& idle, SH2& cpu) {
    constexpr uint32_t kMostMisses = 256;
    if (idle.activity != machine::g_activity) {
        idle.activity = machine::g_activity;
        idle.registers = RegistersOf(cpu);
        idle.misses = 0;
        cpu.spinning = 0;
    } else if (idle.registers == RegistersOf(cpu)) {
        cpu.spinning = 1;
    } else if (++idle.misses > kMostMisses) {
        idle.registers = RegistersOf(cpu);
        idle.misses = 0;
    }
}

// The first processor that arrives waits for one turn, so that the other can catch up.
bool PausesHere(ProcessorRecord& record, SH2& cpu, const DispatchEntry& entry) {
    if (!entry.atSyncPoint) return false;
    record.pausedAtSyncPoint = !record.pausedAtSyncPoint;
    if (!record.pausedAtSyncPoint) return false;
    cpu.cycles += kSyncPause;
    cpu.stopRequest = 1;
    return true;
}

// Runs on in a straight line to the end of the entry's block.
void RunStraight(const Options& options, SH2& cpu, const DispatchEntry& entry, uint64_t deadline) {
    if (options.mode == 0 && entry.stepFunction) {
        entry.stepFunction(cpu, deadline, entry.position);
        return;
    }
    const uint32_t start = cpu.PC;
    uint32_t next;
    do {
        next = cpu.PC + 2;
        const uint32_t spent = cpu.OstrelInterpretNext();
        cpu.cycles += spent;
    } while (
        cpu.cycles < deadline &&
        (cpu.inDelaySlot || (cpu.PC == next && next - start < entry.length && !cpu.irqPending)));
}

Outcome RunHere(DispatcherState& state, SH2& cpu, uint64_t deadline) {
    const Place place = PlaceOf(state, cpu.PC);
    if (!place.region) return Outcome::Nothing;
    if (place.region == &state.rom && state.nativeBios && hle::Run(cpu, cpu.PC & kCodeAddress)) {
        return Answered(cpu);
    }

    Start start = TakeUp(state, cpu);
    if (!start.entry) {
        bool lifted = false;
        start = FindStart(state, cpu, place, lifted);
        if (lifted) return Answered(cpu);
        if (!start.entry) return Outcome::Nothing;
    }
    DispatchEntry& entry = *start.entry;
    if (entry.runCount++ == 0 && !state.options.blockDatabase.empty()) [[unlikely]] {
        RecordFirstRun(state, *place.region, start);
    }

    ProcessorRecord& record = state.RecordOf(cpu);
    RememberLoop(record.loop, start, cpu.PC);
    const bool runsFunctions = state.RunsFunctions();
    if (runsFunctions) RecognizeWaiting(record.idle, cpu);
    if (state.probes.active) [[unlikely]]
        state.probes.BeforeRun(cpu);
    if (entry.singleStep) return Outcome::Nothing;

    const uint32_t pc = cpu.PC;
    if (!runsFunctions) {
        RunStraight(state.options, cpu, entry, deadline);
    } else if (PausesHere(record, cpu, entry)) {
        return Outcome::Paused;
    } else {
        RunEntry(state, cpu, start, deadline);
    }
    if (state.probes.active) [[unlikely]]
        state.probes.AfterRun(cpu, pc);
    return Outcome::Ran;
}

}  // namespace

bool Dispatch(SH2& cpu, uint64_t deadline, void* data) {
    auto& state = *static_cast<DispatcherState*>(data);
    for (bool ran = false;; ran = true) {
        if (cpu.irqPending || (cpu.PC & kNoCodeAddress) != 0) return Leave(cpu, ran);
        switch (RunHere(state, cpu, deadline)) {
            case Outcome::Nothing: return Leave(cpu, ran);
            case Outcome::Paused: return true;
            case Outcome::Ran: break;
        }
        // Whoever runs a guest routine from outside looks at the processor after every step.
        if (cpu.inDelaySlot || cpu.cycles >= deadline || cpu.hostCallDepth != 0) return true;
    }
}

}  // namespace trevask
