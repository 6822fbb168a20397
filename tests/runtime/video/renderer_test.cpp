#include "runtime/video/renderer.h"

#include <gtest/gtest.h>

#include "runtime/archive.h"
#include "tests/support/video_board.h"

namespace trevask::test {
namespace {

using video::Renderer;

constexpr uint32_t kBack = 0x7FFFE;

class Pictures : public ::testing::Test {
  protected:
    Pictures() {
        board.Regs({{0x00, 0x8000}, {0xAC, 0x0003}, {0xAE, 0xFFFF}});
        board.Vram(kBack, {5});
    }

    // The colours of the rows, those alike written once.
    std::string Rows() const {
        std::string rows;
        for (uint32_t y = 0; y < board.height; ++y) {
            const std::string dot = board.Row(3, y, 1);
            if (rows.empty() || rows.substr(rows.size() - 1) != dot)
                rows += std::to_string(y) + dot;
        }
        return rows;
    }

    VideoBoard board;
};

TEST_F(Pictures, DisplayTurnsOffAtOnceAndOnWithTheNextFrame) {
    board.renderer.LatchDisplayMode();
    board.renderer.BeginFrame();
    for (uint32_t line = 0; line < 224; ++line) {
        if (line == 100) board.Reg(0x00, 0x0000);
        if (line == 150) board.Reg(0x00, 0x8000);
        board.renderer.RenderLine(line);
    }
    board.renderer.EndFrame();
    EXPECT_EQ(Rows(), "05100.");
    board.Frame();
    EXPECT_EQ(Rows(), "05");
}

TEST_F(Pictures, ABorderModeShowsTheBackScreenWhileTheDisplayIsOff) {
    board.Frame();
    board.Reg(0x00, 0x0100);
    board.Frame();
    EXPECT_EQ(Rows(), "05");
}

TEST_F(Pictures, FieldsFillTheirOwnRows) {
    board.Reg(0x00, 0x80C0);
    board.renderer.SetResolution(320, 448, false);
    board.renderer.SetField(true);
    board.Frame();
    EXPECT_EQ(board.At(0, 0), 0u);
    EXPECT_EQ(board.At(0, 1), 5u);
    board.Vram(kBack, {6});
    board.renderer.SetField(false);
    board.Frame();
    EXPECT_EQ(board.At(0, 446), 6u);
    EXPECT_EQ(board.At(0, 447), 5u);
}

TEST_F(Pictures, AStateGivesTheSamePictureElsewhere) {
    board.renderer.SetResolution(704, 240, false);
    board.Frame(240);
    std::vector<uint8_t> state;
    Archive saving = Archive::Saving(state);
    board.renderer.Serialize(saving);

    VideoBoard other;
    Archive loading = Archive::Loading(state);
    other.renderer.Serialize(loading);
    EXPECT_TRUE(loading.ok);
    EXPECT_EQ(loading.pos, state.size());
    other.vdp2 = board.vdp2;
    other.Frame(240);
    board.Frame(240);
    EXPECT_EQ(other.width, 704u);
    EXPECT_EQ(other.picture, board.picture);
}

TEST_F(Pictures, ACopyStandsByItself) {
    Renderer copy = board.renderer;
    board.Frame();
    const std::vector<uint32_t> expected = board.picture;
    board.renderer.Reset(true);
    std::swap(board.renderer, copy);
    board.Frame();
    EXPECT_EQ(board.picture, expected);
}

TEST_F(Pictures, AStateWithASizeOfNoModeIsRefused) {
    board.renderer.SetResolution(704, 240, false);
    std::vector<uint8_t> state;
    Archive saving = Archive::Saving(state);
    board.renderer.Serialize(saving);
    for (uint64_t n = 0; n + 4 <= state.size(); ++n) {
        if (state[n] == 0xC0 && state[n + 1] == 2 && state[n + 4] == 240) state[n + 1] = 0xFF;
    }
    VideoBoard other;
    Archive loading = Archive::Loading(state);
    other.renderer.Serialize(loading);
    EXPECT_FALSE(loading.ok);
    other.Frame();
    EXPECT_EQ(other.width, 320u);
}

}  // namespace
}  // namespace trevask::test
