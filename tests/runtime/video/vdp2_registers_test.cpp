#include "runtime/video/vdp2_registers.h"

#include <algorithm>
#include <array>
#include <gtest/gtest.h>
#include <string>
#include <utility>
#include <vector>

namespace trevask::video {
namespace {

using Writes = std::vector<std::pair<uint32_t, uint16_t>>;

Vdp2Regs Decoded(const Writes& writes) {
    std::array<uint16_t, kVdp2Words> words = {};
    for (const auto& [offset, value] : writes) words[offset / 2] = value;
    Vdp2Regs regs = {};
    regs.Decode(words.data());
    return regs;
}

TEST(Vdp2Registers, AllZeroShowsNothing) {
    const Vdp2Regs regs = Decoded({});
    EXPECT_EQ(regs.display, 0);
    EXPECT_TRUE(std::all_of(regs.shown + kRbg0, regs.shown + 6, [](int on) { return on == 0; }));
    EXPECT_EQ(regs.Layer(kNbg1).zoomX, 0u);
    EXPECT_EQ(regs.Layer(kNbg3).zoomX, 0x100u);
    for (const LayerRegs& layer : regs.layers) {
        for (int bank = 0; bank < 4; ++bank) {
            EXPECT_EQ(layer.nameBanks[bank] | layer.characterBanks[bank], 0);
        }
    }
}

TEST(Vdp2Registers, FieldsComeFromTheirBits) {
    struct Case {
        const char* what;
        Writes writes;
        uint32_t expected;
        uint32_t (*field)(const Vdp2Regs&);
    };
    using R = const Vdp2Regs&;
    const Case cases[] = {
        {"RBG0 bitmap of 512 lines",
         {{0x2A, 0x0600}},
         512,
         [](R r) { return r.Layer(kRbg0).bitmapHeight; }},
        {"NBG1 bitmap of 1024 dots",
         {{0x28, 0x0A00}},
         1024,
         [](R r) { return r.Layer(kNbg1).bitmapWidth; }},
        {"colour counts beyond the last are the last",
         {{0x28, 0x0070}},
         k16MColors,
         [](R r) -> uint32_t { return r.Layer(kNbg0).colorCount; }},
        {"NBG1 colours",
         {{0x28, 0x3000}},
         k32768Colors,
         [](R r) -> uint32_t { return r.Layer(kNbg1).colorCount; }},
        {"NBG3 colours",
         {{0x2A, 0x0020}},
         k256Colors,
         [](R r) -> uint32_t { return r.Layer(kNbg3).colorCount; }},
        {"NBG1 scroll with its fraction",
         {{0x80, 0xFFFF}, {0x82, 0x8000}},
         0x7FF80,
         [](R r) { return r.Layer(kNbg1).scrollX; }},
        {"NBG3 vertical scroll",
         {{0x96, 0x0123}},
         0x12300,
         [](R r) { return r.Layer(kNbg3).scrollY; }},
        {"RBG0 priority",
         {{0xFC, 0x0F06}},
         6,
         [](R r) -> uint32_t { return r.Layer(kRbg0).priority; }},
        {"RBG0 colour offset",
         {{0xE6, 0x0073}},
         0x300,
         [](R r) { return r.Layer(kRbg0).colorRamOffset; }},
        {"sprite colour offset", {{0xE6, 0x0073}}, 0x700, [](R r) { return r.spriteColorOffset; }},
        {"sprite priority 5",
         {{0xF4, 0x0704}},
         7,
         [](R r) -> uint32_t { return r.spritePriorities[5]; }},
        {"second plane of 2 x 2 cells with one-word names",
         {{0x3C, 0x0010}, {0x28, 0x0100}, {0x32, 0x8000}, {0x44, 0x3F00}},
         (0x3F | 1 << 6) << 11,
         [](R r) { return r.Layer(kNbg1).planeAddresses[1]; }},
        {"a plane of four pages starts at a multiple of four",
         {{0x3A, 0x0003}, {0x40, 0x0007}},
         4 << 14,
         [](R r) { return r.Layer(kNbg0).planeAddresses[0]; }},
        {"plane P of rotation parameter B",
         {{0x3E, 0x0010}, {0x6E, 0x0200}, {0x38, 0x8000}},
         (0x02 | 1 << 6) << 13,
         [](R r) { return r.rotationPlanes[1][0][15]; }},
        {"rotation table",
         {{0xBC, 0x0003}, {0xBE, 0x8001}},
         0x70000,
         [](R r) { return r.rotationTable; }},
        {"coefficients in B1 count only when B is split",
         {{0x0E, 0x0040}},
         0,
         [](R r) -> uint32_t { return r.coefficientsUsed; }},
        {"coefficients in B1 of a split B",
         {{0x0E, 0x0240}},
         1,
         [](R r) -> uint32_t { return r.coefficientsUsed; }},
        {"the back screen's colour offset",
         {{0x110, 0x0020}},
         1,
         [](R r) -> uint32_t { return r.colorOffsetOn[kBack]; }},
    };
    for (const Case& c : cases) EXPECT_EQ(c.field(Decoded(c.writes)), c.expected) << c.what;
}

TEST(Vdp2Registers, LayersWithManyColorsHideOthers) {
    struct Case {
        uint16_t layersOn, characters;
        std::string shown;  // RBG0, NBG0 to NBG3.
    };
    const Case cases[] = {
        {0x001F, 0x0000, "11111"}, {0x000F, 0x0020, "01101"}, {0x000F, 0x0040, "01000"},
        {0x000F, 0x2000, "01110"}, {0x003F, 0x0000, "11000"}, {0x0020, 0x0000, "01000"},
    };
    for (const Case& c : cases) {
        const Vdp2Regs regs = Decoded({{0x20, c.layersOn}, {0x28, c.characters}});
        std::string shown;
        for (int screen = kRbg0; screen <= kNbg3; ++screen) shown += regs.shown[screen] ? '1' : '0';
        EXPECT_EQ(shown, c.shown) << std::hex << c.layersOn << " " << c.characters;
    }
}

// What a layer may read in banks A0, A1, B0 and B1: pattern names, characters or both; and whether
// names come late or characters shifted.
std::string Access(const LayerRegs& layer) {
    std::string access;
    for (int bank = 0; bank < 4; ++bank) {
        access += "-ncb"[layer.nameBanks[bank] + 2 * layer.characterBanks[bank]];
    }
    if (layer.lateNames[0]) access += " late";
    for (int bank = 0; bank < 4; ++bank) {
        if (layer.characterShift[bank]) access += " shift" + std::to_string(bank);
    }
    return access;
}

TEST(Vdp2Registers, AccessCyclesSayWhatALayerReads) {
    constexpr uint16_t kNone = 0xFFFF;
    const Writes silent = {{0x10, kNone}, {0x12, kNone}, {0x14, kNone}, {0x16, kNone},
                           {0x18, kNone}, {0x1A, kNone}, {0x1C, kNone}, {0x1E, kNone}};
    struct Case {
        const char* what;
        Screen layer;
        Writes writes;
        std::string access;
    };
    const Case cases[] = {
        {"an undivided VRAM is one bank", kNbg0, {{0x10, 0x0FFF}, {0x12, 0x4FFF}}, "bb--"},
        {"a divided one is two", kNbg0, {{0x0E, 0x0100}, {0x10, 0x0FFF}, {0x12, 0x4FFF}}, "b---"},
        {"names and characters apart",
         kNbg0,
         {{0x0E, 0x0300}, {0x10, 0x0FFF}, {0x1E, 0x4FFF}},
         "n--c"},
        {"256 colours take two reads",
         kNbg0,
         {{0x28, 0x10}, {0x10, 0x0FFF}, {0x12, 0x4FFF}},
         "----"},
        {"and here they are", kNbg0, {{0x28, 0x10}, {0x10, 0x0FFF}, {0x12, 0x44FF}}, "bb--"},
        {"high resolution has four slots",
         kNbg0,
         {{0x00, 2}, {0x10, 0x0FFF}, {0x12, 0x4FFF}},
         "----"},
        {"characters too soon after the name",
         kNbg2,
         {{0x10, 0x2FF6}},
         "bb-- shift0 shift1 shift2 shift3"},
        {"characters in a slot that cannot follow",
         kNbg1,
         {{0x10, 0xFF1F}, {0x12, 0x5FFF}},
         "bb-- late"},
        {"where 2 x 2 cells are in time",
         kNbg1,
         {{0x28, 0x0100}, {0x10, 0xFF1F}, {0x12, 0x5FFF}},
         "bb--"},
        {"a late character at high resolution", kNbg1, {{0x00, 2}, {0x10, 0xF51F}}, "bb-- late"},
        {"the rotation layer keeps its bank",
         kNbg0,
         {{0x0E, 0x0303}, {0x20, 0x1F}, {0x10, 0x04FF}, {0x18, 0x04FF}},
         "--b-"},
        {"and reads its characters there", kRbg0, {{0x0E, 0x0303}, {0x20, 0x1F}}, "c---"},
        {"a bitmap takes the processors' slots",
         kNbg0,
         {{0x28, 2}, {0x10, 0x4FFF}, {0x18, 0xEFFF}},
         "cccc"},
        {"a bitmap's second VRAM is read later",
         kNbg0,
         {{0x00, 2}, {0x28, 2}, {0x10, 0x4FFF}, {0x18, 0xF4FF}},
         "cccc shift2 shift3"},
    };
    for (const Case& c : cases) {
        Writes writes = silent;
        writes.push_back({0x20, 0x000F});
        writes.insert(writes.end(), c.writes.begin(), c.writes.end());
        EXPECT_EQ(Access(Decoded(writes).Layer(c.layer)), c.access) << c.what;
    }
}

}  // namespace
}  // namespace trevask::video
