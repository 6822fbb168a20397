#include "runtime/dispatch/block_rules.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "common/files.h"
#include "runtime/bytes.h"
#include "runtime/machine/sh2_opcodes.h"

namespace trevask {
namespace {

using machine::IllegalInSlot;
using machine::KindOf;
using machine::Op;

bool StandsAlone(Op op) { return op == Op::Sleep || op == Op::Trapa || op == Op::Illegal; }

}  // namespace

bool OnlyCalculates(Op op) {
    using enum Op;
    switch (op) {
        case Nop:
        case Mov:
        case MovImm: return true;
        case LdcSr:
        case LdsPr:
        case AndB:
        case OrB:
        case XorB:
        case MacW:
        case MacL:
        case Tas: return false;
        default: return (op >= Movt && op <= StsPr) || (op >= Add && op <= TstImm);
    }
}

uint32_t ScanBlock(const uint8_t* code, uint32_t size, uint64_t& mask, uint32_t address,
                   std::span<const uint32_t> syncPoints) {
    const uint32_t limit = std::min(size / 2, kLongestBlock);
    const auto kindAt = [code](uint32_t i) { return KindOf(Load16(code + 2 * i)); };
    const auto isSyncPoint = [&](uint32_t i) {
        return std::ranges::find(syncPoints, address + 2 * i) != syncPoints.end();
    };

    mask = 0;
    uint32_t i = 0;
    while (i < limit && (i == 0 || !isSyncPoint(i))) {
        const Op op = kindAt(i);
        if (StandsAlone(op)) break;
        if (!IsDelayedBranch(op)) {
            ++i;
            continue;
        }
        if (i + 2 > limit) break;
        const Op slot = kindAt(i + 1);
        if (IllegalInSlot(slot) || slot == Op::Sleep) break;
        i += 2;
        if (!IsConditional(op)) {
            mask = uint64_t{1} << (i - 1);
            break;
        }
    }
    return i;
}

uint16_t CalculationCost(const uint8_t* code, uint32_t length) {
    if (length < 2 || KindOf(Load16(code + 2 * (length - 2))) != Op::Rts) return 0;
    uint32_t cost = 0;
    for (uint32_t i = 0; i < length; ++i) {
        const uint16_t opcode = Load16(code + 2 * i);
        if (i != length - 2 && !OnlyCalculates(KindOf(opcode))) return 0;
        cost += machine::g_opCycles[opcode];
    }
    return static_cast<uint16_t>(cost);
}

uint32_t BranchTarget(uint16_t opcode, uint32_t address) {
    const Op op = KindOf(opcode);
    const int bits = op == Op::Bra || op == Op::Bsr ? 12 : 8;
    const auto high = static_cast<int32_t>(uint32_t{opcode} << (32 - bits));
    return address + 4 + static_cast<uint32_t>(high >> (31 - bits));
}

// Hexadecimal addresses, separated by commas and blanks.
std::vector<uint32_t> SyncPoints() {
    const char* text = std::getenv("TREVASK_SYNC_POINTS");
    if (!text) text = "0605CC7C";
    std::vector<uint32_t> points;
    for (char* end = nullptr;; text = end) {
        text += std::strspn(text, ", \t");
        const unsigned long point = std::strtoul(text, &end, 16);
        if (end == text) return points;
        points.push_back(static_cast<uint32_t>(point));
    }
}

bool DumpDecodeTable(const std::string& path) {
    constexpr uint16_t kSlotKinds = 143;  // Added to the kind of an opcode in a delay slot,
    constexpr uint16_t kIllegalSlot = 2 * (kSlotKinds - 1);  // or this one instead.
    std::vector<uint8_t> table;
    const auto add = [&table](uint16_t value) {
        table.push_back(static_cast<uint8_t>(value));
        table.push_back(static_cast<uint8_t>(value >> 8));
    };
    for (const uint8_t kind : machine::g_opKinds) add(kind);
    for (const uint8_t kind : machine::g_opKinds) {
        add(IllegalInSlot(static_cast<Op>(kind)) ? kIllegalSlot : kind + kSlotKinds);
    }
    table.insert(table.end(), machine::g_opCycles.begin(), machine::g_opCycles.end());
    return ostrel::ReplaceFile(path, table);
}

}  // namespace trevask
