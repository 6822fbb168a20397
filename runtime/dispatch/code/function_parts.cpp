#include "runtime/dispatch/code/function_parts.h"

#include <algorithm>

#include "runtime/bytes.h"
#include "runtime/dispatch/block_rules.h"
#include "runtime/machine/sh2_opcodes.h"

namespace trevask {
namespace {

using machine::KindOf;

bool BranchesTo(const FunctionEntry& part, int32_t offset) {
    const auto* const code = reinterpret_cast<const uint8_t*>(part.code);
    for (int32_t i = 0; i < part.length; i += 2) {
        const uint16_t opcode = Load16(code + i);
        const uint32_t target = BranchTarget(opcode, static_cast<uint32_t>(part.offset + i));
        if (KindOf(opcode) <= machine::Op::Bra && static_cast<int32_t>(target) == offset) {
            return true;
        }
    }
    return false;
}

}  // namespace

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
    if (KindOf(opcode) != machine::Op::Bsr) return nullptr;
    if (!PartAt(parts, end)) return nullptr;
    const uint32_t target = BranchTarget(opcode, static_cast<uint32_t>(branch));
    return PartAt(parts, static_cast<int32_t>(target));
}

bool IsReachedInside(FunctionParts parts, const FunctionEntry& part) {
    if (part.offset != 0) return true;  // Nothing else makes it a part.
    return std::ranges::any_of(parts, [&](const FunctionEntry& other) {
        if (CalledInside(parts, other) == &part) return true;
        return other.offset + other.length == part.offset || BranchesTo(other, part.offset);
    });
}

}  // namespace trevask
