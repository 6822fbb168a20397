#include "runtime/dispatch/function_parts.h"

#include <algorithm>

#include "runtime/bytes.h"
#include "runtime/dispatch/block_rules.h"
#include "runtime/machine/sh2_opcodes.h"

namespace trevask {

const FunctionEntry* PartAt(FunctionParts parts, int32_t offset) {
    const auto found = std::ranges::find(parts, offset, &FunctionEntry::offset);
    return found == parts.end() ? nullptr : &*found;
}

const FunctionEntry* CalledInside(FunctionParts parts, const FunctionEntry& part) {
    constexpr int32_t kBranchAndSlot = 4;
    if (part.length < kBranchAndSlot) return nullptr;
    const int32_t end = part.offset + part.length, branch = end - kBranchAndSlot;
    const auto* const code = reinterpret_cast<const uint8_t*>(part.code);
    const uint16_t opcode = Load16(code + part.length - kBranchAndSlot);
    if (static_cast<machine::Op>(machine::g_opKinds[opcode]) != machine::Op::Bsr) return nullptr;
    if (!PartAt(parts, end)) return nullptr;
    const uint32_t target = BranchTarget(opcode, static_cast<uint32_t>(branch));
    return PartAt(parts, static_cast<int32_t>(target));
}

}  // namespace trevask
