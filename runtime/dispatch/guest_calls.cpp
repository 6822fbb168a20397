#include "runtime/dispatch/guest_calls.h"

#include <span>
#include <utility>

#include "runtime/dispatch/code_check.h"
#include "runtime/dispatch/entries.h"
#include "runtime/machine/machine.h"

namespace trevask {
namespace {

using machine::Op;
using machine::SH2;

constexpr uint32_t kDeepestCall = 128;  // Native calls lie on the host's stack.

// Carries out an entry in the interpreter, in the same steps as generated code.
class Interpretation {
  public:
    Interpretation(SH2& processor, const DispatchEntry& entry, uint64_t target)
        : cpu(processor), deadline(target) {
        if (entry.functionRecord) {
            parts = {entry.functionRecord->entries, entry.functionRecord->entryCount};
            return;
        }
        // A block that was found in memory is what stands there now, even if it changes itself. A
        // waiting processor's loop may have lost its memory: it runs from the copy.
        const bool fromMemory = entry.found && entry.checkedResult;
        const uint8_t* code = fromMemory ? entry.memory : entry.code;
        block = {0, entry.length, reinterpret_cast<const uint16_t*>(code)};
        parts = {&block, 1};
        loops = !entry.atSyncPoint;
    }

    void Run(uint32_t index) {
        const FunctionEntry* part = &parts[index < parts.size() ? index : 0];
        base = cpu.PC - static_cast<uint32_t>(part->offset);
        while (part) part = RunPart(*part);
    }

  private:
    static const uint8_t* BytesOf(const FunctionEntry& part) {
        return reinterpret_cast<const uint8_t*>(part.code);
    }

    const FunctionEntry* PartAt(uint32_t address) const {
        for (const FunctionEntry& part : parts) {
            if (base + static_cast<uint32_t>(part.offset) == address) return &part;
        }
        return nullptr;
    }
    int IndexOf(const FunctionEntry& part) const { return static_cast<int>(&part - parts.data()); }

    // The part at which to go on; null to return to the dispatcher.
    const FunctionEntry* RunPart(const FunctionEntry& part) {
        const uint32_t start = cpu.PC;
        const uint32_t end = cpu.InterpretBlock(BytesOf(part), part.length);
        if (cpu.inDelaySlot) return nullptr;
        if (end == part.length) return GoOn(false);
        switch (static_cast<Op>(machine::g_opKinds[Load16(BytesOf(part) + end)])) {
            case Op::Bf:
            case Op::BfS:
            case Op::Bt:
            case Op::BtS:
            case Op::Bra: return GoOn(static_cast<int32_t>(cpu.PC - (start + end)) <= 0);
            case Op::Bsr:
            case Op::Bsrf:
            case Op::Jsr: return CallFrom(start + part.length);
            default: return nullptr;
        }
    }

    const FunctionEntry* GoOn(bool backward) {
        const FunctionEntry* const next = PartAt(cpu.PC);
        if (!next || !loops) return nullptr;
        if (!cpu.irqPending && (!backward || cpu.cycles < deadline)) return next;
        cpu.resumeEntry = static_cast<uint32_t>(IndexOf(*next)) + 1;
        return nullptr;
    }

    const FunctionEntry* CallFrom(uint32_t returnAddress) {
        const FunctionEntry* const next = PartAt(returnAddress);
        return Call(cpu, deadline, next ? IndexOf(*next) : -1, returnAddress) ? next : nullptr;
    }

    SH2& cpu;
    const uint64_t deadline;
    FunctionEntry block;
    std::span<const FunctionEntry> parts;
    uint32_t base = 0;
    bool loops = true;
};

// Null when the dispatcher has to run the routine itself: it is not translated, or stands behind a
// lift.
Start FindCallee(DispatcherState& state, uint32_t pc) {
    const Place place = PlaceOf(state, pc);
    if (!place.region || place.region == &state.rom || pc % 2 != 0) return {};
    for (DispatchEntry* entry = place.region->chains[place.offset / 2]; entry;
         entry = entry->next) {
        if (!EntryCodeMatches(state, *entry->first)) continue;
        if (entry->lift) return {};
        if (!entry->first->function || entry->first->atSyncPoint) break;
        return {entry->first, entry->entryIndex};
    }
    ++state.counters.callsNotTranslated;
    return {};
}

}  // namespace

void RunEntry(DispatcherState& state, SH2& cpu, const Start& start, uint64_t deadline) {
    CallRecord& calls = state.RecordOf(cpu).calls;
    DispatchEntry& entry = *start.entry;
    DispatchEntry* const caller = std::exchange(calls.current, &entry);
    cpu.resumeEntry = 0;
    if (entry.function && state.options.mode == 2) {
        entry.function(cpu, deadline, start.index);
    } else {
        Interpretation(cpu, entry, deadline).Run(start.index);
    }
    calls.current = caller;
    if (cpu.resumeEntry == 0) return;
    calls.pending = &entry;
    calls.pendingIndex = std::exchange(cpu.resumeEntry, 0) - 1;
    calls.pendingPc = cpu.PC;
}

Start TakeUp(DispatcherState& state, SH2& cpu) {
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

bool Call(SH2& cpu, uint64_t deadline, int entry, uint32_t returnAddress) {
    DispatcherState& state = *g_dispatcher;
    CallRecord& calls = state.RecordOf(cpu).calls;
    if (!state.callsAsCalls || cpu.irqPending || cpu.cycles >= deadline) return false;
    if (calls.depth >= kDeepestCall) return false;
    const Start callee = FindCallee(state, cpu.PC);
    if (!callee.entry) return false;

    const bool waits = entry >= 0 && calls.current;
    state.counters.callsWithoutEntry += entry < 0;
    ReturnItem item;
    uint64_t place = 0;
    if (waits) {
        item = {calls.current, static_cast<uint32_t>(entry), returnAddress};
        place = calls.returns.Push(item);
    }
    ++callee.entry->runCount;
    ++state.counters.callsMade;
    ++calls.depth;
    RunEntry(state, cpu, callee, deadline);
    --calls.depth;

    const bool cameBack = waits && !calls.pending && !cpu.inDelaySlot && !cpu.irqPending &&
                          cpu.cycles < deadline && cpu.PC == returnAddress;
    if (!cameBack || !calls.returns.Holds(place, item)) return false;
    if (!EntryCodeMatches(state, *item.caller)) return false;
    calls.returns.RemoveFrom(place);
    ++state.counters.callsCameBack;
    return true;
}

}  // namespace trevask
