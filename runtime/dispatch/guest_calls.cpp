#include "runtime/dispatch/guest_calls.h"

#include <algorithm>
#include <span>
#include <utility>

#include "runtime/dispatch/code_check.h"
#include "runtime/dispatch/entries.h"
#include "runtime/machine/machine.h"

namespace trevask {
namespace {

using machine::Op;
using machine::SH2;

// What generated code does behind an instruction that leads elsewhere.
enum class Onward { Inside, Call, Leave };

Onward OnwardFrom(const uint8_t* instruction) {
    switch (static_cast<Op>(machine::g_opKinds[Load16(instruction)])) {
        case Op::Bf:
        case Op::BfS:
        case Op::Bt:
        case Op::BtS:
        case Op::Bra: return Onward::Inside;
        case Op::Bsr:
        case Op::Bsrf:
        case Op::Jsr: return Onward::Call;
        default: return Onward::Leave;
    }
}

// Carries out a block in the interpreter. What was found in memory runs as it stands there, even if
// it changes itself; a waiting processor's loop may have lost its memory and runs from the copy.
void InterpretBlock(SH2& cpu, const DispatchEntry& entry, uint64_t deadline) {
    const uint8_t* const code = entry.found && entry.checkedResult ? entry.memory : entry.code;
    const uint32_t start = cpu.PC;
    TurnSkipper skipper;
    for (;;) {
        const uint32_t end = cpu.InterpretBlock(code, entry.length);
        // Only generated code makes calls itself.
        if (cpu.PC != start && !entry.function) return;
        if (end == entry.length || cpu.inDelaySlot) return;
        const Onward onward = OnwardFrom(code + end);
        if (onward == Onward::Call) Call(cpu, deadline, -1, start + entry.length);
        if (onward != Onward::Inside || cpu.PC != start || entry.atSyncPoint) return;
        if (cpu.irqPending || cpu.cycles >= deadline) {
            cpu.resumeEntry = 1;
            return;
        }
        skipper.Turn(cpu, deadline);
    }
}

// Carries out a function in the interpreter, in the same steps as its generated code.
class FunctionInterpreter {
  public:
    FunctionInterpreter(SH2& processor, const FunctionRecord& record, uint64_t target)
        : cpu(processor), deadline(target), parts(record.entries, record.entryCount) {}

    void Run(uint32_t index) {
        const FunctionEntry* part = &parts[index < parts.size() ? index : 0];
        base = cpu.PC - static_cast<uint32_t>(part->offset);
        while (part) part = RunPart(*part);
    }

  private:
    // The part that begins at an address.
    const FunctionEntry* PartAt(uint32_t address) const {
        const auto offset = static_cast<int32_t>(address - base);
        const auto found = std::ranges::find(parts, offset, &FunctionEntry::offset);
        return found == parts.end() ? nullptr : &*found;
    }
    int IndexOf(const FunctionEntry& part) const { return static_cast<int>(&part - parts.data()); }

    // The part at which to go on; null to return to the dispatcher.
    const FunctionEntry* RunPart(const FunctionEntry& part) {
        const auto* code = reinterpret_cast<const uint8_t*>(part.code);
        const uint32_t start = cpu.PC;
        const uint32_t end = cpu.InterpretBlock(code, part.length);
        if (cpu.inDelaySlot) return nullptr;
        if (end == part.length) return GoOn(false);
        switch (OnwardFrom(code + end)) {
            case Onward::Inside: return GoOn(static_cast<int32_t>(cpu.PC - (start + end)) <= 0);
            case Onward::Call: return CallFrom(start + part.length);
            default: return nullptr;
        }
    }

    const FunctionEntry* GoOn(bool backward) {
        const FunctionEntry* const next = PartAt(cpu.PC);
        if (!next) return nullptr;
        if (cpu.irqPending || (backward && cpu.cycles >= deadline)) {
            cpu.resumeEntry = static_cast<uint32_t>(IndexOf(*next)) + 1;
            return nullptr;
        }
        if (backward) skipper.Turn(cpu, deadline);
        return next;
    }

    const FunctionEntry* CallFrom(uint32_t returnAddress) {
        const FunctionEntry* const next = PartAt(returnAddress);
        return Call(cpu, deadline, next ? IndexOf(*next) : -1, returnAddress) ? next : nullptr;
    }

    SH2& cpu;
    const uint64_t deadline;
    const std::span<const FunctionEntry> parts;
    TurnSkipper skipper;
    uint32_t base = 0;
};

// False when the dispatcher has to run the routine itself: it is not translated, or stands behind a
// lift.
bool FindCallee(DispatcherState& state, uint32_t pc, FoundCallee& found) {
    const Place place = PlaceOf(state, pc);
    if (!place.region || place.region == &state.rom || pc % 2 != 0) return false;
    for (DispatchEntry* entry = place.region->chains[place.offset / 2]; entry;
         entry = entry->next) {
        DispatchEntry* const first = entry->first;
        if (!EntryCodeMatches(state, *first)) continue;
        if (entry->lift) return false;
        if (!first->function || first->atSyncPoint) break;
        found = {pc, entry->entryIndex, first->checkedEpoch, first->function, first};
        return true;
    }
    ++state.counters.callsNotTranslated;
    return false;
}

inline Callee Begin(DispatcherState& state, NativeCalls& calls, const FoundCallee& callee) {
    calls.running[++calls.depth] = callee.entry;
    ++callee.entry->runCount;
    ++state.counters.callsMade;
    return {callee.function, callee.index};
}

// Out of line, so that the way past it has no registers to save.
[[gnu::noinline]] Callee FindAndBegin(DispatcherState& state, NativeCalls& calls, uint32_t pc) {
    FoundCallee& callee = state.callees.At(pc);
    return FindCallee(state, pc, callee) ? Begin(state, calls, callee) : Callee{};
}

// A stopped function says where it can be taken up.
void KeepStopped(CallRecord& calls, SH2& cpu, DispatchEntry* entry) {
    if (cpu.resumeEntry == 0) return;
    calls.pending = entry;
    calls.pendingIndex = std::exchange(cpu.resumeEntry, 0) - 1;
    calls.pendingPc = cpu.PC;
}

bool CameBack(DispatcherState& state, NativeCalls& calls) {
    calls.abandoned = 0;
    ++state.counters.callsCameBack;
    return true;
}

// Ends a call when it was no plain return, or when code has changed. Out of line for the same
// reason.
[[gnu::noinline]] bool EndUnusual(DispatcherState& state, SH2& cpu, int entry,
                                  uint32_t returnAddress, bool returned) {
    NativeCalls& calls = state.CallsOf(cpu);
    DispatchEntry* const caller = calls.running[calls.depth];
    if (returned && EntryCodeMatches(state, *caller)) return CameBack(state, calls);
    KeepStopped(state.RecordOf(cpu).calls, cpu, calls.running[calls.depth + 1]);
    if (entry < 0) {
        ++state.counters.callsWithoutEntry;
    } else {
        calls.callers[calls.abandoned++] = {caller, static_cast<uint32_t>(entry), returnAddress};
    }
    return false;
}

void Run(const DispatcherState& state, SH2& cpu, const Start& start, uint64_t deadline) {
    if (start.entry->function && state.options.mode == kNativeCode) {
        start.entry->function(cpu, deadline, start.index);
    } else if (start.entry->functionRecord) {
        FunctionInterpreter(cpu, *start.entry->functionRecord, deadline).Run(start.index);
    } else {
        InterpretBlock(cpu, *start.entry, deadline);
    }
}

}  // namespace

void RunEntry(DispatcherState& state, SH2& cpu, const Start& start, uint64_t deadline) {
    NativeCalls& calls = state.CallsOf(cpu);
    calls.running[0] = start.entry;
    cpu.resumeEntry = 0;
    Run(state, cpu, start, deadline);
    CallRecord& record = state.RecordOf(cpu).calls;
    KeepStopped(record, cpu, start.entry);
    while (calls.abandoned != 0) record.returns.Push(calls.callers[--calls.abandoned]);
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

Callee BeginCall(SH2& cpu, uint64_t deadline) {
    DispatcherState& state = *g_dispatcher;
    NativeCalls& calls = state.CallsOf(cpu);
    if (!state.callsAsCalls || cpu.irqPending || cpu.cycles >= deadline) return {};
    if (calls.depth == NativeCalls::kDeepest) return {};
    const FoundCallee& callee = state.callees.At(cpu.PC);
    if (callee.pc != cpu.PC || callee.epoch != machine::g_codeEpoch) [[unlikely]] {
        return FindAndBegin(state, calls, cpu.PC);
    }
    return Begin(state, calls, callee);
}

bool EndCall(SH2& cpu, uint64_t deadline, int entry, uint32_t returnAddress) {
    DispatcherState& state = *g_dispatcher;
    NativeCalls& calls = state.CallsOf(cpu);
    const DispatchEntry& caller = *calls.running[--calls.depth];
    // The flags are neighbouring bytes. Tested side by side they would be read as one, which has to
    // wait until the last stores to them are done.
    const bool returned = !cpu.irqPending && cpu.cycles < deadline && cpu.PC == returnAddress &&
                          !cpu.inDelaySlot && entry >= 0;
    if (!returned || caller.checkedEpoch != machine::g_codeEpoch || !caller.checkedResult)
        [[unlikely]] {
        return EndUnusual(state, cpu, entry, returnAddress, returned);
    }
    return CameBack(state, calls);
}

bool Call(SH2& cpu, uint64_t deadline, int entry, uint32_t returnAddress) {
    const Callee callee = BeginCall(cpu, deadline);
    if (!callee.function) return false;
    const NativeCalls& calls = g_dispatcher->CallsOf(cpu);
    Run(*g_dispatcher, cpu, {calls.running[calls.depth], static_cast<uint32_t>(callee.entry)},
        deadline);
    return EndCall(cpu, deadline, entry, returnAddress);
}

}  // namespace trevask
