#include <gtest/gtest.h>
#include <random>

#include "tests/support/video_board.h"

namespace trevask::test {
namespace {

constexpr uint32_t kTable = 0x7F000;
constexpr uint32_t kOne = 1 << 16;  // 1.0 in every field of the parameter table.
constexpr uint32_t kNames = 0x0000, kCharacters = 0x20000, kCoefficients = 0x60000;

// Fields of the parameter table.
constexpr uint32_t kStartX = 0, kLineX = 12, kLineY = 16, kDotX = 20;
constexpr uint32_t kA = 28, kE = 44, kKx = 76, kKy = 80, kKa = 84, kKaLine = 88, kKaDot = 92;

// RBG0 with its names in bank A0 and its characters in A1, seen as it lies.
class RotationLayer : public ::testing::Test {
  protected:
    explicit RotationLayer(video::Renderer::Mode mode = video::Renderer::Mode::Software)
        : board(mode) {
        board.NumberColors();
        board.Regs({{0x00, 0x8000}, {0x0E, 0x010E}, {0x20, 0x0010}, {0xFC, 1}});
        board.Regs({{0xAC, 3}, {0xAE, 0xFFFF}, {0xBC, kTable >> 17}, {0xBE, kTable / 2 & 0xFFFF}});
        for (const uint32_t field : {kLineY, kDotX, kA, kE, kKx, kKy}) Set(field, kOne);
        for (uint32_t digit = 0; digit < 16; ++digit) {
            const std::string dots(64, "0123456789abcdef"[digit]);
            board.Cell16(kCharacters + digit * 32, dots.c_str());
        }
    }

    void Set(uint32_t field, uint32_t value) { Store32(&board.vdp2[kTable + field], value); }
    void PointAtCoefficients() {
        board.Reg(0xB6, kCoefficients >> 18);
        Set(kKa, kCoefficients / 4 % 0x10000 * kOne);
    }
    // Each column of cells of the first plane shows a digit, 1 to 9 and again.
    void NumberColumns() {
        for (uint32_t n = 0; n < 64 * 64; ++n) {
            board.Vram(kNames + n * 4,
                       {0, static_cast<uint16_t>(kCharacters / 32 + 1 + n % 64 % 9)});
        }
    }

    VideoBoard board;
};

TEST_F(RotationLayer, SeenAsItLiesIsAScrollLayer) {
    std::mt19937 random(5);
    for (uint32_t n = 0; n < 0x20000; ++n) board.vdp2[kCharacters + n] = random();
    for (const uint16_t settings : {0x0000, 0x0001, 0x0010, 0x0011}) {  // Cells 2 x 2, 256 colours.
        for (uint32_t name = 0; name < 0x4000; name += 4) {
            board.Vram(name, {static_cast<uint16_t>(random() & 0xE07F),
                              static_cast<uint16_t>(0x1000 + random() % 0xF00)});
        }
        board.Regs({{0x20, 0x0010}, {0x0E, 0x010E}, {0x2A, static_cast<uint16_t>(settings << 8)}});
        board.Frame();
        const std::vector<uint32_t> rotated = board.picture;

        board.Regs({{0x20, 1}, {0x0E, 0x0100}, {0x28, settings}, {0x78, 1}, {0x7C, 1}, {0xF8, 1}});
        board.Regs({{0x10, 0x0FFF}, {0x14, 0xF44F}});
        board.Frame();
        EXPECT_EQ(board.picture, rotated) << settings;
    }
}

TEST_F(RotationLayer, LinesRunOnUntilToldToReload) {
    NumberColumns();
    Set(kStartX, 8 * kOne);
    Set(kLineX, 2 * kOne);
    board.renderer.LatchDisplayMode();
    for (uint32_t line = 0; line < 5; ++line) {
        if (line == 3) board.Reg(0xB2, 0x0001);
        board.renderer.RenderLine(line);
    }
    board.renderer.EndFrame();
    const char* rows[] = {"22222222", "22222233", "22223333", "22222222", "22222233"};
    for (uint32_t line = 0; line < 5; ++line) EXPECT_EQ(board.Row(0, line, 8), rows[line]) << line;
}

TEST_F(RotationLayer, BeyondTheMapItRepeatsOrEnds) {
    NumberColumns();
    board.Regs({{0x38, 0x0000}, {0xB8, 0x0000}});
    // Planes A to P are all the first one; the map is 2048 dots wide.
    struct Case {
        const char* what;
        uint32_t start;
        uint16_t overMode;
        std::string row;
    };
    const Case cases[] = {
        {"repeats", 2044 * kOne, 0, "1111111111"},
        {"is empty to the left", static_cast<uint32_t>(-4) * kOne, 2, "....111111"},
        {"is empty to the right", 2044 * kOne, 2, "1111......"},
        {"ends at 512 dots", 508 * kOne, 3, "1111......"},
        {"shows a character of its own", 2044 * kOne, 1, "1111cccccc"},
    };
    board.Reg(0x38, 0x0004);  // The supplement that leads a one-word name into bank A1.
    board.Reg(0xB8, 0x000C);
    for (const Case& c : cases) {
        Set(kStartX, c.start);
        board.Reg(0x3A, c.overMode << 10);
        board.Frame();
        EXPECT_EQ(board.Row(0, 0, 10), c.row) << c.what;
    }
}

TEST_F(RotationLayer, CoefficientsScaleLinesAndDots) {
    NumberColumns();
    PointAtCoefficients();
    Set(kKaLine, kOne);
    board.Vram(kCoefficients, {0x0001, 0x0000, 0x0002, 0x0000, 0x8001, 0x0000});
    board.Reg(0xB4, 0x0001);
    board.Frame();
    EXPECT_EQ(board.Row(0, 0, 16), "1111111122222222");
    EXPECT_EQ(board.Row(0, 1, 16), "1111222233334444");
    EXPECT_EQ(board.Row(0, 2, 16), "................");

    // With B1 given to coefficients, each dot takes the next one.
    Set(kKaLine, 0);
    Set(kKaDot, kOne / 4);
    board.Reg(0x0E, 0x034E);
    board.Frame();
    EXPECT_EQ(board.Row(0, 5, 12), "11112222....");

    // Colour RAM can hold them as well, here as single words.
    Store16(&board.colorRam[0x800], 0x1000);
    Store16(&board.colorRam[0x802], 0x0400);
    Set(kKa, 0);
    board.Regs({{0x0E, 0x910E}, {0xB6, 0}, {0xB4, 0x0003}});
    board.Frame();
    EXPECT_EQ(board.Row(0, 0, 8), "11221111");
}

TEST_F(RotationLayer, SecondParametersShowWhereTheFirstAreTransparent) {
    NumberColumns();
    std::copy_n(&board.vdp2[kTable], 0x60, &board.vdp2[kTable + 0x80]);
    Set(0x80 + kStartX, 16 * kOne);
    PointAtCoefficients();
    Set(kKaDot, kOne / 4);
    board.Vram(kCoefficients, {0x0001, 0x0000, 0x8000, 0x0000, 0x0001, 0x0000});
    board.Regs({{0x0E, 0x034E}, {0xB4, 0x0001}, {0xB0, 2}});
    board.Frame();
    EXPECT_EQ(board.Row(0, 0, 12), "111133332222");

    // Or where a window says so.
    board.Regs({{0xB0, 3}, {0xB4, 0}, {0xD6, 0x0002}, {0xC0, 8}, {0xC4, 15}, {0xC6, 0}});
    board.Frame();
    EXPECT_EQ(board.Row(0, 0, 12), "111133332222");
    EXPECT_EQ(board.Row(0, 1, 12), "111111112222");
}

class FloorForTheGpu : public RotationLayer {
  protected:
    FloorForTheGpu() : RotationLayer(video::Renderer::Mode::Gpu) {
        board.renderer.LatchDisplayMode();
    }
    std::vector<float> Floor(uint32_t line) {
        board.renderer.RenderLine(line);
        std::vector<float> floor(video::kFloorFloats, -1);
        if (!board.renderer.FloorLine(floor.data())) floor.clear();
        return floor;
    }
};

TEST_F(FloorForTheGpu, IsItsEndsMovedOutByTheMargin) {
    Set(kStartX, 100 * kOne);
    EXPECT_EQ(Floor(0), (std::vector<float>{100, 0, 419, 0, 1, 0, 0, 0}));
    board.renderer.widescreen = 59;
    EXPECT_EQ(Floor(1), (std::vector<float>{41, 1, 478, 1, 1, 0, 0, 0}));
}

TEST_F(FloorForTheGpu, IsDrawnInSoftwareWhenTheLayerAsksForMore) {
    struct Case {
        const char* what;
        uint32_t reg;
        uint16_t value;
    };
    const Case cases[] = {{"both parameter sets", 0xB0, 2},  {"a bitmap", 0x2A, 0x0200},
                          {"2048 colours", 0x2A, 0x2000},    {"a window", 0xD4, 0x0002},
                          {"an over pattern", 0x3A, 0x0400}, {"priority by dot", 0xEA, 0x0200}};
    for (const Case& c : cases) {
        board.Reg(c.reg, c.value);
        EXPECT_TRUE(Floor(0).empty()) << c.what;
        board.Reg(c.reg, 0);
        EXPECT_FALSE(Floor(0).empty()) << c.what;
    }
}

}  // namespace
}  // namespace trevask::test
