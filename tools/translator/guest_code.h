// Guest code as the translator handles it.
#pragma once

#include <compare>
#include <cstdint>
#include <tuple>
#include <vector>

#include "runtime/machine/sh2_opcodes.h"

namespace translator {

using trevask::machine::Op;

struct Instruction {
    uint16_t opcode = 0;

    Op Kind() const { return trevask::machine::KindOf(opcode); }
    uint32_t Cycles() const { return trevask::machine::g_opCycles[opcode]; }
    uint32_t N() const { return opcode >> 8 & 15; }
    uint32_t M() const { return opcode >> 4 & 15; }
};

// A straight run of code, as the block rules cut it.
struct Block {
    uint32_t address;
    std::vector<uint16_t> opcodes;

    uint32_t Length() const { return static_cast<uint32_t>(opcodes.size()); }
    uint32_t End() const { return AddressOf(Length()); }
    uint32_t AddressOf(uint32_t i) const { return address + 2 * i; }
    Instruction At(uint32_t i) const { return {opcodes[i]}; }

    bool operator==(const Block&) const = default;
    // Written out because libc++ 16, as in Xcode 15, has no <=> of vectors.
    std::weak_ordering operator<=>(const Block& other) const {
        return std::tie(address, opcodes) <=> std::tie(other.address, other.opcodes);
    }
};

// Where a conditional branch, BRA or BSR leads.
uint32_t BranchTarget(const Block& block, uint32_t branch);
// Where the processor may go on in the same guest function.
std::vector<uint32_t> NextAddresses(const Block& block);

}  // namespace translator
