#include <gtest/gtest.h>

#include "tests/support/video_board.h"

namespace trevask::test {
namespace {

// NBG0 shows 16-colour cells from the names at 0 and NBG1 a bitmap of 256 colours in bank B0.
class ScrollLayers : public ::testing::Test {
  protected:
    ScrollLayers() {
        board.NumberColors();
        board.Regs({{0x00, 0x8000},
                    {0x0E, 0x0300},
                    {0x10, 0x04FF},  // A0: names and characters of NBG0.
                    {0x12, 0xFFFF},
                    {0x14, 0xFFFF},
                    {0x16, 0xFFFF},
                    {0x18, 0x55FF},  // B0: characters of NBG1.
                    {0x1A, 0xFFFF},
                    {0x1C, 0xFFFF},
                    {0x1E, 0xFFFF},
                    {0x20, 0x0001},
                    {0x78, 1},
                    {0x7C, 1},
                    {0x88, 1},
                    {0x8C, 1},
                    {0xF8, 0x0001}});
        board.Cell16(0x8000,
                     "11111111"
                     "10000000"
                     "10000000"
                     "11111000"
                     "10000000"
                     "10000000"
                     "10000000"
                     "10000002");
    }

    VideoBoard board;
};

TEST_F(ScrollLayers, DrawsCells) {
    board.Reg(0x30, 0x0000);                                          // Two-word names.
    board.Vram(0, {0x0000, 0x0400, 0x4000, 0x0400, 0x8003, 0x0400});  // Flipped in x, then in y.
    board.Frame();
    EXPECT_EQ(board.Row(0, 0, 24), "11111111111111111......2");
    EXPECT_EQ(board.Row(0, 7, 24), "1......22......111111111");
    EXPECT_EQ(board.At(16, 0), 0x31u);
}

}  // namespace
}  // namespace trevask::test
