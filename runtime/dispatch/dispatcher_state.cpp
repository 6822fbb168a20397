#include "runtime/dispatch/dispatcher_state.h"

#include "runtime/machine/machine.h"

namespace trevask {
namespace {

template <size_t size>
Region RegionOf(uint32_t base, const std::array<uint8_t, size>& memory) {
    return {base, size, memory.data(), SparseVector<DispatchEntry*>(size / 2)};
}

}  // namespace

std::unique_ptr<DispatcherState> g_dispatcher;

DispatcherState::DispatcherState(machine::Machine& board, const Options& startOptions)
    : machine(board),
      options(startOptions),
      high(RegionOf(0x06000000, board.highRam)),
      low(RegionOf(0x00200000, board.lowRam)),
      rom(RegionOf(0x00000000, board.rom)),
      recordsBlocks(!startOptions.blockDatabase.empty()) {
    g_nativeCalls = {};
}

DispatcherState::~DispatcherState() {
    for (Callee* const callee : callees) *callee = {};
    // Stores must not look for code any longer.
    machine::g_codeMap = nullptr;
    machine::g_codeSize = 0;
}

}  // namespace trevask
