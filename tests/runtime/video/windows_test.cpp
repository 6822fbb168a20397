#include <gtest/gtest.h>
#include <random>

#include "tests/support/video_board.h"

namespace trevask::test {
namespace {

// The rule for one dot, from the rectangles' register values.
struct Windows {
    struct Rectangle {
        int startX, startY, endX, endY;
        int slant;  // How far each row's limits lie right of those above.
        bool Has(int x, int y) const {
            const int start = startX + y * slant, end = endX + y * slant;
            return y >= startY && y <= endY && end >= 0 && x >= start / 2 && x <= end / 2;
        }
    };
    Rectangle rectangles[2];
    uint8_t control;  // For each of W0, W1 and the sprite window: its outside, its use; then "and".

    bool Hides(int x, int y, bool spriteDot) const {
        const bool both = control >> 7;
        bool any = false, all = true;
        for (int n = 0; n < 3; ++n) {
            if (!(control >> (n * 2 + 1) & 1)) continue;
            const bool inside = n == 2 ? spriteDot : rectangles[n].Has(x, y);
            const bool area = inside != (control >> n * 2 & 1);
            any |= area;
            all &= area;
        }
        return both ? any && all : any;
    }
};

TEST(VideoWindows, HideWhatTheirAreasCover) {
    VideoBoard board;
    board.NumberColors();
    for (uint32_t pattern = 0x12; pattern < 0x20; pattern += 2) board.Reg(pattern, 0xFFFF);
    // NBG0 is one colour all over, and so is the sprite layer below it. Every third dot of a sprite
    // line has its window bit set.
    board.Regs({{0x00, 0x8000}, {0x10, 0x04FF}, {0x20, 1}, {0x78, 1}, {0x7C, 1}, {0xF8, 2}});
    board.Regs({{0xE0, 0x0013}, {0xF0, 0x0101}, {0xAC, 0x0003}, {0xAE, 0xFFFF}});
    for (uint32_t n = 0; n < 0x20000; ++n) {
        Store16(&board.frameBuffers[1][n * 2], n % 3 == 0 ? 0x8002 : 2);
    }
    board.Cell16(0, std::string(64, '1').c_str());
    board.Reg(0x40, 1);
    constexpr uint32_t kTable = 0x1F000;

    std::mt19937 random(3);
    auto number = [&](int low, int high) {
        return low + static_cast<int>(random() % (high - low));
    };
    const auto word = [](int value) { return static_cast<uint16_t>(value); };
    for (int round = 0; round < 60; ++round) {
        Windows layer = {}, sprites = {};
        for (uint32_t n = 0; n < 2; ++n) {
            const Windows::Rectangle rectangle = {number(0, 700), number(0, 230), number(-40, 1023),
                                                  number(0, 230), n == 0 ? round % 2 : 0};
            layer.rectangles[n] = sprites.rectangles[n] = rectangle;
            board.Regs({{0xC0 + n * 8, word(rectangle.startX)},
                        {0xC2 + n * 8, word(rectangle.startY)},
                        {0xC4 + n * 8, word(rectangle.endX)},
                        {0xC6 + n * 8, word(rectangle.endY)}});
            for (int y = 0; n == 0 && y < 224; ++y) {
                board.Vram(kTable + y * 4, {word(rectangle.startX + y), word(rectangle.endX + y)});
            }
        }
        board.Regs({{0xD8, word(round % 2 << 15)}, {0xDA, kTable / 2}});
        layer.control = random() & 0xBF;
        sprites.control = random() & 0x8F;
        board.Reg(0xD0, layer.control);
        board.Reg(0xD4, sprites.control << 8);
        board.Frame();
        for (int y = 0; y < 224; y += 3) {
            for (int x = 0; x < 320; ++x) {
                const bool noSprite = sprites.Hides(x, y, false);
                const bool windowDot = !noSprite && (y * 512 + x) % 3 == 0;
                const uint32_t expected = !layer.Hides(x, y, windowDot) ? 1 : noSprite ? 0 : 2;
                ASSERT_EQ(board.At(x, y), expected) << "round " << round << " at " << x << "," << y;
            }
        }
    }
}

TEST(VideoWindows, CountRowsOfOneFieldInSingleDensity) {
    VideoBoard board;
    board.Regs({{0x00, 0x8080}, {0xAC, 0x0003}, {0xAE, 0xFFFF}, {0xF0, 0x0101}});
    board.Regs({{0xC2, 10}, {0xC4, 1023}, {0xC6, 20}, {0xD4, 0x0200}});
    board.NumberColors();
    for (uint32_t n = 0; n < 0x20000; ++n) Store16(&board.frameBuffers[1][n * 2], 2);
    board.renderer.SetResolution(320, 448, false);
    board.Frame();
    EXPECT_EQ(board.At(0, 18), 2u);
    EXPECT_EQ(board.At(0, 20), 0u);
    EXPECT_EQ(board.At(0, 40), 0u);
    EXPECT_EQ(board.At(0, 42), 2u);
}

}  // namespace
}  // namespace trevask::test
