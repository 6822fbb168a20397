// One program, two machines: the sound processor against another emulator of it.
#include <cstdio>
#include <gtest/gtest.h>
#include <optional>
#include <string>

#include "runtime/bytes.h"
#include "tests/support/guest_program.h"
#include "tests/support/m68k_guest.h"

namespace {

struct Outputs {
    std::string here, there;
};

// Nothing where the cross tools or the other emulator are missing.
std::optional<Outputs> RunOnBoth(const std::string& name) {
    const std::string path = KORVANE_GUEST_DIR "/" + name + ".elf";
    const auto program = support::ReadGuestProgram(path);
    if (!program) return {};
    const auto there = support::OutputOf("qemu-m68k -cpu m68000 '" + path + "'");
    if (!there) return {};
    support::M68kGuest guest(*program);
    EXPECT_NE(guest.Run(), 0) << name << " ran into an exception";
    return Outputs{guest.output, *there};
}

class Program : public testing::TestWithParam<const char*> {};

TEST_P(Program, PrintsTheSame) {
    const auto outputs = RunOnBoth(GetParam());
    if (!outputs) GTEST_SKIP() << "the 68000's cross tools or qemu-m68k are missing";
    ASSERT_FALSE(outputs->there.empty());
    ASSERT_EQ(outputs->here, outputs->there);
    std::printf("%s: equal to qemu\n", GetParam());
}

INSTANTIATE_TEST_SUITE_P(M68k, Program,
                         testing::Values("m68k_sorting", "m68k_checksum", "m68k_decimal",
                                         "m68k_division", "m68k_strings"));

// The program prints a block for each instruction: its text and the outcomes of its cases.
TEST(M68kInstructions, LeaveTheSameState) {
    constexpr size_t kName = 80, kOutcome = 132, kCases = 24, kBlock = kName + kCases * kOutcome;
    const auto outputs = RunOnBoth("m68k_instructions");
    if (!outputs) GTEST_SKIP() << "the 68000's cross tools or qemu-m68k are missing";
    const auto& [here, there] = *outputs;
    ASSERT_EQ(here.size(), there.size());
    ASSERT_GT(there.size(), 1000 * kBlock);
    for (size_t block = 0; block < there.size(); block += kBlock) {
        for (size_t i = 0; i < kCases * kOutcome; i += 4) {
            const size_t at = block + kName + i;
            const auto ours = trevask::Load32(reinterpret_cast<const uint8_t*>(&here[at]));
            const auto theirs = trevask::Load32(reinterpret_cast<const uint8_t*>(&there[at]));
            EXPECT_EQ(ours, theirs) << &there[block] << ", case " << i / kOutcome << ", long "
                                    << i % kOutcome / 4 << " of D0-D7, A0-A7, flags, memory";
        }
    }
    std::printf("%zu instructions: equal to qemu\n", there.size() / kBlock);
}

}  // namespace
