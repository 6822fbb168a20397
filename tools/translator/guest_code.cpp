#include "tools/translator/guest_code.h"

#include "runtime/dispatch/block_rules.h"

namespace translator {

uint32_t BranchTarget(const Block& block, uint32_t branch) {
    return trevask::BranchTarget(block.opcodes[branch], block.AddressOf(branch));
}

std::vector<uint32_t> NextAddresses(const Block& block) {
    std::vector<uint32_t> next;
    for (uint32_t i = 0; i < block.Length(); ++i) {
        const Op op = block.At(i).Kind();
        if (IsConditional(op) || op == Op::Bra) next.push_back(BranchTarget(block, i));
        if (!EndsBlock(op)) continue;
        if (IsCall(op)) next.push_back(block.End());
        return next;
    }
    next.push_back(block.End());
    return next;
}

}  // namespace translator
