#include "runtime/dispatch/block_rules.h"

#include <gtest/gtest.h>
#include <vector>

#include "common/files.h"
#include "runtime/bytes.h"

namespace trevask {
namespace {

constexpr uint32_t kAddress = 0x06010000;
constexpr uint16_t kNop = 0x0009, kSleep = 0x001B, kTrapa = 0xC313, kIllegal = 0xFFFF;
constexpr uint16_t kBf = 0x8B00, kBt = 0x8900, kBtS = 0x8D00, kBfS = 0x8F00;
constexpr uint16_t kBra = 0xA000, kBsr = 0xB000, kJsr = 0x400B, kRts = 0x000B, kRte = 0x002B;

std::vector<uint16_t> NopsAnd(size_t nops, std::vector<uint16_t> others) {
    others.insert(others.begin(), nops, kNop);
    return others;
}

TEST(BlockRules, CutCodeIntoBlocks) {
    const struct {
        const char* what;
        std::vector<uint16_t> code;
        uint32_t length;
        uint64_t mask = 0;
        std::vector<uint32_t> syncPoints = {};
    } kCases[] = {
        {"a delayed branch ends it behind its slot", {kNop, kRts, kNop, kNop}, 3, 1 << 2},
        {"a call ends it as well", {kBsr, kNop, kNop}, 2, 1 << 1},
        {"conditional branches stay inside", {kBf, kBt, kNop, kRte, kNop}, 5, 1 << 4},
        {"their slots may be entered", {kBtS, kNop, kBfS, kNop, kBra, kNop}, 6, 1 << 5},
        {"48 instructions", NopsAnd(60, {}), 48},
        {"a branch and slot that just fit", NopsAnd(46, {kBra, kNop}), 48, 1ull << 47},
        {"a branch that would part from its slot", NopsAnd(47, {kBra, kNop}), 47},
        {"a slot behind the end of the code", {kNop, kRts}, 1},
        {"a branch in the slot", {kNop, kJsr, kRts}, 1},
        {"a trap in a conditional branch's slot", {kNop, kNop, kBtS, kTrapa}, 2},
        {"a processor that sleeps in the slot", {kJsr, kSleep}, 0},
        {"SLEEP", {kNop, kSleep}, 1},
        {"TRAPA", {kTrapa, kNop}, 0},
        {"an undefined opcode", {kNop, kNop, kIllegal}, 2},
        {"a sync point inside", {kNop, kNop, kNop}, 2, 0, {kAddress + 4}},
        {"a sync point at the start", {kNop, kRts, kNop}, 3, 1 << 2, {kAddress}},
        {"a sync point on a slot", {kNop, kRts, kNop}, 3, 1 << 2, {kAddress + 4}},
    };
    for (const auto& test : kCases) {
        std::vector<uint8_t> bytes(2 * test.code.size());
        for (size_t i = 0; i < test.code.size(); ++i) Store16(&bytes[2 * i], test.code[i]);
        uint64_t mask = ~0ull;
        const auto size = static_cast<uint32_t>(bytes.size());
        EXPECT_EQ(ScanBlock(bytes.data(), size, mask, kAddress, test.syncPoints), test.length)
            << test.what;
        EXPECT_EQ(mask, test.mask) << test.what;
    }
}

TEST(BlockRules, WriteTheDecodeTable) {
    const ostrel::TemporaryFile file("decode-table");
    ASSERT_TRUE(DumpDecodeTable(file.Path()));
    const auto table = ostrel::ReadFile(file.Path());
    ASSERT_TRUE(table);
    ASSERT_EQ(table->size(), 327'680u);
    const auto word = [&](size_t i) { return (*table)[2 * i] | (*table)[2 * i + 1] << 8; };
    EXPECT_EQ(word(kRts), 141);
    EXPECT_EQ(word(0x10000 + kNop), 143);
    EXPECT_EQ(word(0x10000 + kRts), 284);
    EXPECT_EQ((*table)[0x40000 + kRts], 2);

    EXPECT_FALSE(DumpDecodeTable("/no/such/folder/table"));
}

}  // namespace
}  // namespace trevask
