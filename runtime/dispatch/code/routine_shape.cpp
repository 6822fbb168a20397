#include "runtime/dispatch/code/routine_shape.h"

#include <unordered_set>
#include <vector>

#include "runtime/bytes.h"
#include "runtime/dispatch/block_rules.h"
#include "runtime/machine/sh2_opcodes.h"

namespace trevask {
namespace {

using machine::KindOf;
using machine::Op;

// Control, as far as it stays in one stretch of memory.
class Flow {
  public:
    explicit Flow(std::span<const uint8_t> memory) : code(memory) {}

    // False when it leaves the memory, meets what is no code, or takes more than `most`
    // instructions.
    bool Follow(uint32_t start, size_t most) {
        std::vector<uint32_t> places = {start};
        while (!places.empty()) {
            const uint32_t at = places.back();
            places.pop_back();
            if (!reached.insert(at).second) continue;
            if (reached.size() > most || !IsCode(at)) return false;
            const uint16_t opcode = OpcodeAt(at);
            const Op op = KindOf(opcode);
            if (IsConditional(op) || op == Op::Bra) places.push_back(BranchTarget(opcode, at));
            if (!EndsBlock(op)) {
                places.push_back(at + 2);
                continue;
            }
            slots.insert(at + 2);
            if (IsCall(op)) places.push_back(at + 4);
        }
        return true;
    }

    // The offsets of all halfwords that are run or read as literals.
    std::unordered_set<uint32_t> Used(uint32_t address) const {
        std::unordered_set<uint32_t> used = reached;
        used.insert(slots.begin(), slots.end());
        for (const uint32_t at : std::vector(used.begin(), used.end())) {
            const uint16_t opcode = OpcodeAt(at);
            const uint32_t place = opcode & 0xFF;
            const Op op = KindOf(opcode);
            if (op == Op::MovWPc) used.insert(at + 4 + 2 * place);
            if (op == Op::MovLPc || op == Op::Mova) {
                const uint32_t literal = ((address + at) & ~3u) - address + 4 + 4 * place;
                used.insert({literal, literal + 2});
            }
        }
        return used;
    }

  private:
    uint16_t OpcodeAt(uint32_t at) const { return Load16(&code[at]); }
    bool HasInstruction(uint32_t at) const {
        return at % 2 == 0 && at + uint64_t{2} <= code.size();
    }

    bool IsCode(uint32_t at) const {
        if (!HasInstruction(at)) return false;
        const Op op = KindOf(OpcodeAt(at));
        if (op == Op::Sleep || op == Op::Trapa || op == Op::Illegal) return false;
        if (!IsDelayedBranch(op)) return true;
        if (!HasInstruction(at + 2)) return false;
        const Op slot = KindOf(OpcodeAt(at + 2));
        return slot != Op::Sleep && !IllegalInSlot(slot);
    }

    const std::span<const uint8_t> code;
    std::unordered_set<uint32_t> reached, slots;
};

}  // namespace

bool IsRoutine(std::span<const uint8_t> code, uint32_t address) {
    Flow flow(code);
    if (!flow.Follow(0, code.size())) return false;
    const auto used = flow.Used(address);
    for (uint32_t at = 0; at + 2 <= code.size(); at += 2) {
        constexpr uint16_t kNop = 9;
        const uint16_t word = Load16(&code[at]);
        if (word != 0 && word != kNop && !used.contains(at)) return false;
    }
    return true;
}

bool LooksLikeCode(std::span<const uint8_t> memory, uint32_t offset) {
    constexpr size_t kMost = 4000;  // In one routine.
    return Flow(memory).Follow(offset, kMost);
}

}  // namespace trevask
