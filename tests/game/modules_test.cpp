#include <gtest/gtest.h>
#include <map>

#include "common/files.h"
#include "game/ending.h"
#include "runtime/host_slots.h"
#include "tests/support/game_board.h"
#include "tests/support/temporary_folder.h"

namespace trevask {
namespace {

using Bytes = std::vector<uint8_t>;

using GameModules = support::GameBoard;

TEST_F(GameModules, OneCallerOnlyLooksAtAFile) {
    SetDiscFileReader([](const std::string&, Bytes& out) {
        out = {1};
        return true;
    });
    ASSERT_TRUE(Reach("GFS Open"));
    const uint32_t handle = board.cpu.R[0];
    board.cpu.R[4] = handle;
    board.cpu.R[5] = 0x06020000;
    for (const uint32_t value : {0x00000000, 0x06030000, 1, 1}) {
        guest.Write32(board.cpu.R[5], value);
        board.cpu.R[5] += 4;
    }
    board.cpu.R[5] -= 16;
    ASSERT_TRUE(Reach("GFS Start"));

    const auto poll = [this](uint32_t returnAddress, uint32_t stacked) {
        board.cpu.PR = returnAddress;
        guest.Write32(board.cpu.R[15], stacked);
        Reach("GFS Poll");
        return board.cpu.R[0];
    };
    EXPECT_EQ(poll(0x0602B7BC, 0x06022642), 256u);
    EXPECT_EQ(poll(0x0602B7BC, 0x06022644), 256u) << "the file was still there";
    EXPECT_EQ(poll(0x0602B7BC, 0x06022642), 257u);
    SetDiscFileReader(nullptr);
}

TEST_F(GameModules, TheSongFadesOverTheEndingsPicture) {
    constexpr struct {
        uint32_t framesLeft;
        int volume;
    } kCases[] = {{318, 15}, {309, 15}, {308, 14}, {169, 1}, {168, 0}, {3, 0}, {2, 15}, {0, 15}};
    for (const auto& [framesLeft, volume] : kCases) {
        EXPECT_EQ(EndingVolume(framesLeft), volume) << framesLeft;
    }

    // At last the sound driver is told to end it, once it takes a command.
    const auto commandAfter = [this](uint32_t framesLeft, uint8_t progress, uint32_t command) {
        guest.Write8(0x060E0004, progress);
        guest.Write32(0x060E0060, framesLeft);
        guest.Write32(0x25A03C20, command);
        EXPECT_FALSE(Reach("EndingPicture"));
        return guest.Read32(0x25A03C20);
    };
    EXPECT_EQ(commandAfter(160, 9, 0), 0u) << "the feature is off";
    SetFeatureForNow("ending_fade", 1);
    EXPECT_EQ(commandAfter(160, 9, 0), 0xA00001FFu);
    EXPECT_EQ(commandAfter(160, 9, 5), 5u);
    EXPECT_EQ(commandAfter(160, 8, 0), 0u);
    EXPECT_EQ(commandAfter(161, 9, 0), 0u);
}

TEST_F(GameModules, WidescreenKnowsTheFightAndTheStaffRoll) {
    constexpr struct {
        uint32_t state;
        uint8_t mode;
        bool fight, staffRoll;
    } kCases[] = {{8, 1, true, false},   {8, 5, false, false},     {7, 1, false, false},
                  {12, 1, false, false}, {13, 1, false, true},     {14, 5, false, true},
                  {15, 1, false, false}, {0x0800, 1, false, false}};
    for (const auto& [state, mode, fight, staffRoll] : kCases) {
        guest.Write32(0x06090760, state);
        guest.Write8(0x060E0002, mode);
        EXPECT_EQ(game.fightDisplayUp(), fight) << state;
        EXPECT_EQ(game.staffRoll(), staffRoll) << state;
    }
}

class DiscPictures : public GameModules {
  protected:
    using Files = std::map<std::string, Bytes>;

    DiscPictures() {
        const auto read = [](const Files& files, const std::string& name, Bytes& out) {
            const auto file = files.find(name);
            if (file != files.end()) out = file->second;
            return file != files.end();
        };
        SetDiscFileReader([this, read](const std::string& name, Bytes& out) {
            return read(disc, name, out) || read(extra, name, out);
        });
        SetExtraDiscFileReader(
            [this, read](const std::string& name, Bytes& out) { return read(extra, name, out); });
        SetDiscFileLister([this](bool ofExtra) {
            std::vector<std::string> names;
            for (const auto& [name, file] : ofExtra ? extra : disc) names.push_back(name);
            return names;
        });
    }
    ~DiscPictures() override {
        SetDiscFileReader(nullptr);
        SetExtraDiscFileReader(nullptr);
        SetDiscFileLister(nullptr);
    }

    static Bytes Picture(uint8_t fill) { return Bytes(229'376, fill); }

    // Each label with the picture's first byte.
    std::map<std::string, int> Find() {
        std::map<std::string, int> found;
        const auto take = [&found](const std::string& label, const uint8_t* pixels, int width,
                                   int height, int stride) {
            EXPECT_TRUE(width == 352 && height == 224 && stride == 512);
            EXPECT_TRUE(found.emplace(label, pixels[0]).second) << label;
        };
        game.exportPictures({take, nullptr});
        return found;
    }

    Files disc, extra;
};

TEST_F(DiscPictures, AreLabelledByWhatTheyShow) {
    const std::map<std::string, std::string> labels = {
        {"ZEXTRA00.BIN", "gallery-01"}, {"ZEXTRA09.BIN", "gallery-10"},
        {"ZEXTRA21.BIN", "gallery-22"}, {"PO_DEZ04.BIN", "dezeduva-4"},
        {"PO_VES01.BIN", "vesna-1"},    {"PO_XYZ01.BIN", "po_xyz01"},
        {"PO_VESNA.BIN", "po_vesna"},   {"PO_OX12.BIN", "ox-12"},
        {"GAMEOVER.BIN", "game-over"},  {"PO_", "po_"},
    };
    std::map<std::string, int> expected;
    for (const auto& [name, label] : labels) {
        disc[name] = Picture(static_cast<uint8_t>(expected.size()));
        expected.emplace(label, expected.size());
    }
    disc["GAMEOVER2.BIN"] = disc["TITLE.BIN"] = Picture(99);
    disc["PO_VES02.BIN"] = Bytes(229'375);
    EXPECT_EQ(Find(), expected);
}

TEST_F(DiscPictures, OfTheSecondDiscAreAddedWhereTheyDiffer) {
    disc = {{"PO_VES01.BIN", Picture(1)}, {"PO_VES02.BIN", Picture(2)}, {"PO_OX01.BIN", {3}}};
    extra = {{"PO_VES01.BIN", Picture(1)},
             {"PO_VES02.BIN", Picture(4)},
             {"PO_OX01.BIN", Picture(5)},
             {"PO_DEZ01.BIN", Picture(6)}};
    EXPECT_EQ(Find(), (std::map<std::string, int>{{"vesna-1", 1},
                                                  {"vesna-2", 2},
                                                  {"vesna-2-japan", 4},
                                                  {"ox-1-japan", 5},
                                                  {"dezeduva-1", 6}}));
}

TEST_F(DiscPictures, AndSavesMayHaveOtherNamesOnAnotherDisc) {
    const support::TemporaryFolder folder;
    ASSERT_TRUE(ostrel::ReplaceFile(folder / "disc_names.txt",
                                    "# another edition\nvesna = ANNA\nsave=OTHER_MAST\nox=\n"));
    LoadFeatures(folder / "settings.ini", "");
    EXPECT_EQ(game.saveName, "OTHER_MAST");
    disc = {{"PO_ANNA01.BIN", Picture(1)}, {"PO_OX01.BIN", Picture(2)}};
    EXPECT_EQ(Find(), (std::map<std::string, int>{{"vesna-1", 1}, {"ox-1", 2}}));
    LoadFeatures("", "");
    EXPECT_EQ(game.saveName, "KORVAN_MAST");
}

}  // namespace
}  // namespace trevask
