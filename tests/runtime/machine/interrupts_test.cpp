#include <gtest/gtest.h>
#include <memory>

#include "tests/support/guest_board.h"

namespace trevask::machine {
namespace {

// A guest program through the whole board: both processors, their interrupts, DMA and the pads.
TEST(Interrupts, AGuestProgramCountsEveryBlanking) {
    const auto program = support::ReadGuestProgram(KORVANE_GUEST_DIR "/interrupts.elf");
    if (!program) GTEST_SKIP() << "no cross tools: " KORVANE_GUEST_DIR "/interrupts.elf";
    const auto board = std::make_unique<Machine>();
    support::StartProgram(*board, *program);
    board->padSource = [](int port) { return static_cast<uint16_t>(port == 0 ? 0x8C48 : 0); };
    for (int i = 0; i < 62; ++i) board->RunFrame();
    const uint32_t* results = board->master.R;
    EXPECT_EQ(results[0], 60u) << "VBlank-IN";
    EXPECT_EQ(results[1], 60u * 263) << "HBlank-IN";
    EXPECT_EQ(results[2], 1234u * 1234) << "the slave's answer";
    EXPECT_EQ(results[3], 256u * 257 / 2) << "what DMA moved";
    EXPECT_EQ(results[4], 0x8C48u) << "the pad word";
}

}  // namespace
}  // namespace trevask::machine
