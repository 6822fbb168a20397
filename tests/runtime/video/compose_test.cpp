#include <gtest/gtest.h>

#include "tests/support/video_board.h"

namespace trevask::test {
namespace {

// Colours 1 to 4 stand for the sprite layer and NBG0 to NBG2, which fill the screen where they are
// on. The back screen is colour 15.
class Composition : public ::testing::Test {
  protected:
    Composition() {
        board.NumberColors();
        for (uint32_t pattern = 0x10; pattern < 0x20; pattern += 2) board.Reg(pattern, 0xFFFF);
        board.Regs({{0x00, 0x8000}, {0x10, 0x0123}, {0x12, 0x4567}, {0x20, 7}});
        board.Regs({{0x78, 1}, {0x7C, 1}, {0x88, 1}, {0x8C, 1}, {0xAC, 3}, {0xAE, 0xFFFF}});
        board.Vram(0x7FFFE, {15});
        for (uint16_t layer = 0; layer < 3; ++layer) {
            const std::string dots(64, "234"[layer]);
            board.Cell16(0x10000 + layer * 32, dots.c_str());
            board.Reg(0x40 + layer * 4, 1 + layer);
            for (uint32_t name = 0; name < 0x4000; name += 4) {
                board.Vram(0x4000 * (1 + layer) + name, {0, static_cast<uint16_t>(0x800 + layer)});
            }
        }
    }

    void Sprites(uint32_t x, std::initializer_list<uint16_t> words) {
        for (const uint16_t word : words) Store16(&board.frameBuffers[1][x++ * 2], word);
    }

    VideoBoard board;
};

TEST_F(Composition, TheHigherPriorityIsOnTopAndTheEarlierScreenOfEqualOnes) {
    // Sprite priorities 0 to 7, by the three bits of type 5.
    board.Regs({{0xE0, 5}, {0xF0, 0x0100}, {0xF2, 0x0302}, {0xF4, 0x0504}, {0xF6, 0x0706}});
    Sprites(0, {0x0001, 0x1001, 0x2001, 0x3001, 0x4001, 0x5001, 0x6001, 0x7001, 0x0000});
    struct Case {
        uint16_t nbg0, nbg1, nbg2;
        std::string row;
    };
    const Case cases[] = {
        {0, 0, 0, "f1111111f"}, {3, 0, 0, "222111112"}, {2, 5, 5, "333331113"},
        {1, 1, 7, "444444414"}, {6, 6, 1, "222222112"},
    };
    for (const Case& c : cases) {
        board.Regs({{0xF8, static_cast<uint16_t>(c.nbg1 << 8 | c.nbg0)}, {0xFA, c.nbg2}});
        board.Frame();
        EXPECT_EQ(board.Row(0, 0, 9), c.row) << c.nbg0 << c.nbg1 << c.nbg2;
    }
}

TEST_F(Composition, ShadowsHalveTheScreensThatTakeThem) {
    // Of type 2: a shadow by shape, a shadow by the top bit alone, a dot with the top bit, a dot.
    board.Regs({{0xE0, 2}, {0xF0, 0x0101}, {0xF8, 2}, {0x20, 1}});
    Sprites(0, {0x07FE, 0x8000, 0x8001, 0x0001});
    board.Frame();
    EXPECT_EQ(board.Row(0, 0, 5), "22222");  // NBG0 takes none.
    board.Reg(0xE2, 0x0001);
    board.Frame();
    EXPECT_EQ(board.Row(0, 0, 5), "11122");

    board.Regs({{0xF8, 0}, {0xE2, 0x0020}});
    Store16(&board.vdp2[0x7FFFE], 8);
    Sprites(2, {0x8004, 0x0004});
    board.Frame();
    EXPECT_EQ(board.Row(0, 0, 5), "44248");  // A dot darkens itself.

    board.Reg(0xE0, 0x12);  // A window dot is no shadow.
    board.Frame();
    EXPECT_EQ(board.Row(0, 0, 5), "48448");
}

TEST_F(Composition, ColorOffsetsAreClamped) {
    board.Regs({{0x20, 0}, {0x110, 0x0020}, {0x112, 0x0020}});
    board.Regs({{0x11A, 0x0010}, {0x11C, 0x00FF}, {0x11E, 0x0100}});  // +16, +255, -256.
    board.Vram(0x7FFFE, {0x7C04});
    board.Frame();
    EXPECT_EQ(board.picture[0], 0xFF00FF30u);
    board.Reg(0x112, 0);  // The other set holds nothing.
    board.Frame();
    EXPECT_EQ(board.picture[0], 0xFFF80020u);
}

TEST_F(Composition, SpriteDotsByTypeAndMode) {
    struct Case {
        const char* what;
        uint16_t control, word;
        uint32_t expected;
    };
    const Case cases[] = {
        {"type 0, eleven bits of colour", 0x0000, 0x07FD, 0x7FD},
        {"type 7, nine bits", 0x0007, 0x0E01, 0x001},
        {"type 8, seven bits", 0x0008, 0xFF85, 0x005},
        {"type 15, the low byte", 0x000F, 0x12F3, 0x0F3},
        {"mixed: a colour of its own", 0x0020, 0xFC1F, 0x7C1F},
        {"mixed: black is a colour", 0x0020, 0x8000, 0},
        {"mixed: a palette colour", 0x0020, 0x0123, 0x123},
        {"mixed, type 2: a window dot alone", 0x0032, 0x8000, 15},
        {"mixed, type 8: an empty low byte", 0x0028, 0xFF00, 15},
    };
    board.Regs({{0x20, 0}, {0x0E, 0x1000}, {0xF0, 0x0101}, {0xF2, 0x0101}, {0xF4, 0x0101}});
    board.Reg(0xF6, 0x0101);
    for (const Case& c : cases) {
        Sprites(0, {c.word});
        board.Reg(0xE0, c.control);
        board.Frame();
        EXPECT_EQ(board.At(0, 0), c.expected) << c.what;
    }
}

TEST_F(Composition, ColorRamInItsModes) {
    std::vector<uint32_t> colors(video::kColors);
    Store16(&board.colorRam[2 * 3], 0x1234);
    Store16(&board.colorRam[2 * 3 + 0x800], 0x5678);
    struct Case {
        uint16_t mode;
        uint32_t third, repeated;
    };
    const Case cases[] = {
        {0, 0x2088A0, 0x2088A0}, {1, 0x2088A0, 0xA898C0}, {2, 0x345678, 0x345678}};
    for (const Case& c : cases) {
        video::ConvertColors(board.colorRam.data(), c.mode, colors.data());
        EXPECT_EQ(colors[3], c.third) << c.mode;
        EXPECT_EQ(colors[3 + 1024], c.repeated) << c.mode;
    }
    // In mode 3 the sprites alone find neighbouring colours in the two halves.
    board.Regs({{0x0E, 0x3000}, {0x20, 0}, {0xF0, 0x0101}});
    Sprites(0, {6, 7});
    board.Frame();
    EXPECT_EQ(board.At(0, 0), 0x1234u);
    EXPECT_EQ(board.At(1, 0), 0x5678u);
}

TEST_F(Composition, FrameBufferDotsFillThePictureWidth) {
    board.Regs({{0x20, 0}, {0xF0, 0x0101}, {0x00, 0x8003}});
    board.renderer.SetResolution(704, 224, false);
    Sprites(0, {1, 2, 3});
    board.Frame();
    EXPECT_EQ(board.Row(0, 0, 7), "112233f");

    // Of 8 bits each they stand one by one.
    board.renderer.WriteVdp1Reg(0, 1);
    board.Regs({{0xE0, 15}});
    board.Frame();
    EXPECT_EQ(board.Row(0, 0, 7), "f1f2f3f");
}

}  // namespace
}  // namespace trevask::test
