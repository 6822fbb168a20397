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

constexpr uint32_t kDeepestCall = 128;  // Native calls lie on the host's stack.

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

// Out of line, so that native calls have no registers to save for it.
[[gnu::noinline]] void Interpret(SH2& cpu, const Start& start, uint64_t deadline) {
    if (start.entry->functionRecord) {
        FunctionInterpreter(cpu, *start.entry->functionRecord, deadline).Run(start.index);
    } else {
        InterpretBlock(cpu, *start.entry, deadline);
    }
}

inline void Run(const DispatcherState& state, CallRecord& calls, SH2& cpu, const Start& start,
                uint64_t deadline) {
    DispatchEntry& entry = *start.entry;
    DispatchEntry* const caller = std::exchange(calls.current, &entry);
    cpu.resumeEntry = 0;
    if (entry.function && state.options.mode == kNativeCode) {
        entry.function(cpu, deadline, start.index);
    } else {
        Interpret(cpu, start, deadline);
    }
    calls.current = caller;
    if (cpu.resumeEntry == 0) [[likely]]
        return;
    calls.pending = &entry;
    calls.pendingIndex = std::exchange(cpu.resumeEntry, 0) - 1;
    calls.pendingPc = cpu.PC;
}

}  // namespace

void RunEntry(DispatcherState& state, SH2& cpu, const Start& start, uint64_t deadline) {
    Run(state, state.RecordOf(cpu).calls, cpu, start, deadline);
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

    DispatchEntry* const caller = entry >= 0 ? calls.current : nullptr;
    state.counters.callsWithoutEntry += entry < 0;
    uint64_t place = 0;
    if (caller) place = calls.returns.Push({caller, static_cast<uint32_t>(entry), returnAddress});
    ++callee.entry->runCount;
    ++state.counters.callsMade;
    ++calls.depth;
    Run(state, calls, cpu, callee, deadline);
    --calls.depth;

    // The flags are neighbouring bytes. Tested side by side they would be read as one, which has to
    // wait until the last stores to them are done.
    const bool cameBack = caller && !cpu.irqPending && cpu.cycles < deadline &&
                          cpu.PC == returnAddress && !cpu.inDelaySlot && !calls.pending;
    if (!cameBack || !calls.returns.Holds(place) || !EntryCodeMatches(state, *caller)) return false;
    calls.returns.RemoveFrom(place);
    ++state.counters.callsCameBack;
    return true;
}

}  // namespace trevask
