#include "runtime/dispatch/code/routine_shape.h"

#include <gtest/gtest.h>
#include <vector>

#include "runtime/bytes.h"

namespace trevask {
namespace {

constexpr uint32_t kAddress = 0x06010002;  // Literals lie on multiples of four.
constexpr uint16_t kNop = 0x0009, kRts = 0x000B, kSleep = 0x001B;

std::vector<uint8_t> Bytes(const std::vector<uint16_t>& code) {
    std::vector<uint8_t> bytes(2 * code.size());
    for (size_t i = 0; i < code.size(); ++i) Store16(&bytes[2 * i], code[i]);
    return bytes;
}

TEST(RoutineShape, KnowsWhereARoutineEnds) {
    const struct {
        const char* what;
        std::vector<uint16_t> code;
        bool isRoutine;
    } kCases[] = {
        {"a return", {kRts, kNop}, true},
        {"a return without its slot", {kNop, kRts}, false},
        {"no end", {kNop, kNop}, false},
        {"a loop and a return", {0x4010, 0x8BFD, kRts, kNop}, true},
        {"a branch to before the start", {0x4010, 0x8BFC, kRts, kNop}, false},
        {"a branch to behind the end", {0x8901, kRts, kNop}, false},
        {"a call of another routine", {0xB7FF, kNop, kRts, kNop}, true},
        {"a jump through a literal", {0xD001, 0x402B, kNop, 0x0601, 0x2345}, true},
        {"a literal that lies elsewhere", {0xD002, 0x402B, kNop, 0x0601, 0x2345}, false},
        {"a literal that the slot reads", {kRts, 0x9000, kNop, 0x1234}, true},
        {"words that nobody reads", {kRts, kNop, 0x0601, 0x2345}, false},
        {"filler", {kRts, kNop, 0, kNop, 0}, true},
        {"another routine behind the first", {kRts, kNop, 0xE001, kRts, kNop}, false},
        {"a branch into another's slot", {0x8901, 0xE001, kRts, 0xE002, kRts, kNop}, true},
        {"a branch in a slot", {kRts, kRts, kNop}, false},
        {"what is no code", {kSleep, kRts, kNop}, false},
        {"zeros", {0, 0}, false},
        {"nothing", {}, false},
    };
    for (const auto& test : kCases) {
        EXPECT_EQ(IsRoutine(Bytes(test.code), kAddress), test.isRoutine) << test.what;
    }
}

TEST(RoutineShape, TellsCodeFromData) {
    // A routine that calls, between data.
    const auto memory = Bytes({0x1234, 0xFFFF, 0x4F22, 0xB7FF, kNop, 0x4F26, kRts, kNop, 0xFFFF});
    EXPECT_TRUE(LooksLikeCode(memory, 4));
    for (const uint32_t offset : {0u, 2u, 5u, 14u, 16u, 18u, 0xFFFFFFFEu}) {
        EXPECT_FALSE(LooksLikeCode(memory, offset)) << offset;
    }
    EXPECT_FALSE(LooksLikeCode(Bytes(std::vector<uint16_t>(5000, kNop)), 0));
}

}  // namespace
}  // namespace trevask
