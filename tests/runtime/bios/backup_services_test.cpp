#include <ctime>
#include <gtest/gtest.h>
#include <memory>
#include <numeric>
#include <random>

#include "runtime/bios/backup_memory.h"
#include "runtime/bios/services.h"
#include "runtime/game_registry.h"
#include "runtime/machine/machine.h"

namespace trevask::hle {
namespace {

using Bytes = std::vector<uint8_t>;

constexpr uint32_t kLibrary = 0x06010000, kDevices = 0x06010100, kRecord = 0x06010200,
                   kData = 0x06020000, kTable = 0x06040000;

enum Function : uint32_t {
    kSelect = 1,
    kFormat,
    kStatus,
    kWrite,
    kRead,
    kDelete,
    kDirectory,
    kVerify,
    kToDate,
    kToMinutes
};

// A guest that has set the backup library up and calls it through its table.
class BackupServices : public testing::Test {
  protected:
    BackupServices() : board(std::make_unique<machine::Machine>()), cpu(board->master) {
        Install(*board, {});
        board->Reset(true);
        OpenBackup("");
        TheGame() = {};
        CallAt(0x1050, 0x1234, kLibrary, kDevices);
    }
    ~BackupServices() override { TheGame() = {}; }

    uint32_t CallAt(uint32_t address, uint32_t r4, uint32_t r5, uint32_t r6 = 0, uint32_t r7 = 0) {
        cpu.R[4] = r4;
        cpu.R[5] = r5;
        cpu.R[6] = r6;
        cpu.R[7] = r7;
        cpu.PR = kLibrary;
        EXPECT_TRUE(hle::Run(cpu, address));
        EXPECT_EQ(cpu.PC, kLibrary);
        return cpu.R[0];
    }
    uint32_t Call(Function function, uint32_t r4, uint32_t r5 = 0, uint32_t r6 = 0,
                  uint32_t r7 = 0) {
        return CallAt(cpu.Read32(kLibrary + 4 * function), r4, r5, r6, r7);
    }

    void Place(uint32_t address, const Bytes& bytes) {
        for (uint8_t byte : bytes) cpu.Write8(address++, byte);
    }
    void PlaceText(uint32_t address, const std::string& text) {
        Place(address, Bytes(text.begin(), text.end()));
        cpu.Write8(address + text.size(), 0);
    }
    Bytes Read(uint32_t address, size_t size) {
        Bytes bytes(size);
        for (uint8_t& byte : bytes) byte = cpu.Read8(address++);
        return bytes;
    }

    uint32_t WriteSave(const std::string& name, const Bytes& data, bool overwrite = false) {
        Place(kRecord, Bytes(36));
        PlaceText(kRecord, name);
        PlaceText(kRecord + 12, "a comment");
        cpu.Write8(kRecord + 23, 2);
        cpu.Write32(kRecord + 24, 123456);
        cpu.Write32(kRecord + 28, static_cast<uint32_t>(data.size()));
        Place(kData, data);
        return Call(kWrite, 0, kRecord, kData, overwrite ? 0x100 : 1);
    }
    uint32_t CallByName(Function function, const std::string& name) {
        PlaceText(kRecord, name);
        return Call(function, 0, kRecord, kData);
    }

    std::unique_ptr<machine::Machine> board;
    machine::SH2& cpu;
};

TEST_F(BackupServices, SetUpNamesServicesAndDevices) {
    EXPECT_EQ(cpu.Read32(0x06000354), kLibrary);
    EXPECT_EQ(cpu.Read32(kLibrary), 0x1234u);
    EXPECT_EQ(cpu.Read32(kLibrary + 40), 0x1078u);
    EXPECT_EQ(Read(kDevices, 12), (Bytes{0, 1, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0}));
}

TEST_F(BackupServices, KeepAGamesSaves) {
    Bytes data(300);
    std::iota(data.begin(), data.end(), 0);
    EXPECT_EQ(WriteSave("ONE", data), 0u);
    EXPECT_EQ(WriteSave("ONE", Bytes(5)), 6u) << "not to be overwritten";
    EXPECT_EQ(WriteSave("ELEVENCHARS", {1, 2}), 0u);
    EXPECT_EQ(WriteSave("ONE MORE", {3}), 0u);
    EXPECT_EQ(WriteSave("ONE MORE", {4, 5, 6}, true), 0u);

    EXPECT_EQ(CallByName(kRead, "NONE"), 5u);
    EXPECT_EQ(CallByName(kRead, "ONE"), 0u);
    EXPECT_EQ(Read(kData, 300), data);
    EXPECT_EQ(CallByName(kVerify, "ONE"), 0u);
    cpu.Write8(kData + 299, 0);
    EXPECT_EQ(CallByName(kVerify, "ONE"), 7u);

    Place(kTable, Bytes(3 * 36, 0xEE));
    PlaceText(kRecord, "");
    EXPECT_EQ(Call(kDirectory, 0, kRecord, 0xFFFF0002, kTable), static_cast<uint32_t>(-3));
    Bytes line = {'O', 'N', 'E', 0, 0, 0, 0, 0, 0, 0, 0, 0, 'a', ' ', 'c', 'o', 'm', 'm'};
    for (uint8_t byte : {'e', 'n', 't', '\0', '\0', '\2', '\0', '\1', '\xE2', '\x40'}) {
        line.push_back(byte);
    }
    line.insert(line.end(), {0, 0, 1, 44, 0, 6, 0xEE, 0xEE});
    EXPECT_EQ(Read(kTable, 36), line);
    EXPECT_EQ(Read(kTable + 72, 36), Bytes(36, 0xEE)) << "past the table";
    PlaceText(kRecord, "ONE");
    EXPECT_EQ(Call(kDirectory, 0, kRecord, 2, kTable), 2u);

    EXPECT_EQ(CallByName(kDelete, "ONE"), 0u);
    EXPECT_EQ(CallByName(kDelete, "ONE"), 5u);
    EXPECT_EQ(Call(kFormat, 0), 0u);
    EXPECT_EQ(CallByName(kRead, "ELEVENCHARS"), 5u);
}

TEST_F(BackupServices, AnswerForDevicesAndRoom) {
    const auto status = [&] {
        std::vector<uint32_t> words;
        for (uint32_t i = 0; i < 6; ++i) words.push_back(cpu.Read32(kTable + 4 * i));
        return words;
    };
    EXPECT_EQ(Call(kStatus, 0, 0, kTable), 0u);
    EXPECT_EQ(status(), (std::vector<uint32_t>{32768, 512, 64, 510 * 64, 510, 510}));
    EXPECT_EQ(Call(kStatus, 1, 0, kTable), 1u) << "no such device";

    EXPECT_EQ(WriteSave("FULL", Bytes(29'551)), 4u);
    cpu.Write32(kRecord + 28, 0xFFFFFFFF);
    EXPECT_EQ(Call(kWrite, 0, kRecord, kData), 4u) << "more than there is memory";

    BackupImage().image[0] = 0;
    EXPECT_EQ(Call(kStatus, 0, 0, kTable), 2u);
    EXPECT_EQ(Call(kSelect, 0), 0u);
    EXPECT_EQ(Call(kFormat, 0), 0u);
    EXPECT_EQ(Call(kStatus, 0, 0, kTable), 0u);
}

// The library's own calendar against the system's, each day from 1980 to 2106.
TEST_F(BackupServices, DatesAgreeWithTheCalendar) {
    constexpr int64_t kStart = 315532800;  // 1980-01-01 in seconds since 1970.
    std::mt19937 random(1);
    for (uint32_t day = 0; day <= 46'386; ++day) {
        const uint32_t minutes = day * 1440 + random() % 1440;
        const std::time_t seconds = kStart + int64_t{minutes} * 60;
        std::tm tm = {};
        gmtime_r(&seconds, &tm);
        const Bytes date = {
            static_cast<uint8_t>(tm.tm_year - 80), static_cast<uint8_t>(tm.tm_mon + 1),
            static_cast<uint8_t>(tm.tm_mday),      static_cast<uint8_t>(tm.tm_hour),
            static_cast<uint8_t>(tm.tm_min),       static_cast<uint8_t>(tm.tm_wday)};
        Call(kToDate, minutes, kData);
        ASSERT_EQ(Read(kData, 6), date) << minutes;
        ASSERT_EQ(Call(kToMinutes, kData), minutes);
    }
    Place(kData, {1, 0, 0, 2, 3});
    EXPECT_EQ(Call(kToMinutes, kData), 366u * 1440 + 123) << "no month and no day are the first";
    Place(kData, {1, 13, 31, 0, 0});
    EXPECT_EQ(Call(kToMinutes, kData), 730u * 1440) << "no month comes after December";
}

TEST_F(BackupServices, UnlockTheGamesOwnSaveWhileItIsRead) {
    TheGame().saveName = "MAST";
    TheGame().unlockFeature = "unlock";
    TheGame().savePatches = {{2, 2, false, 0x8500, ""},
                             {2, 2, false, 0x0200, "more"},
                             {4, 1, true, 9, ""},
                             {6, 4, true, 200, ""}};
    SetFeatureForNow("unlock", 1);
    SetFeatureForNow("more", 0);
    const Bytes stored = {1, 1, 0x81, 0x02, 4, 1, 0, 0, 1, 0, 1};
    const Bytes unlocked = {1, 1, 0x85, 0x02, 9, 1, 0, 0, 1, 0, 1};
    ASSERT_EQ(WriteSave("MAST", stored), 0u);
    ASSERT_EQ(WriteSave("OTHER", stored), 0u);
    EXPECT_EQ(CallByName(kRead, "OTHER"), 0u);
    EXPECT_EQ(Read(kData, 11), stored);
    EXPECT_EQ(CallByName(kRead, "MAST"), 0u);
    EXPECT_EQ(Read(kData, 11), unlocked);

    // The player goes on: a count grows by one, a bit is set.
    Bytes played = unlocked;
    played[4] += 1;
    played[3] |= 0x40;
    EXPECT_EQ(WriteSave("MAST", played, true), 0u);
    EXPECT_EQ(CallByName(kVerify, "MAST"), 0u) << "equal to what the game has in memory";
    EXPECT_EQ(BackupImage().Export("MAST")->data, (Bytes{1, 1, 0x81, 0x42, 5, 1, 0, 0, 1, 0, 1}));
    cpu.Write8(kData + 3, 0x82);
    EXPECT_EQ(CallByName(kVerify, "MAST"), 7u);

    // The player starts afresh, and earns some of what was unlocked before.
    EXPECT_EQ(WriteSave("MAST", Bytes(11), true), 0u);
    EXPECT_EQ(CallByName(kVerify, "MAST"), 0u);
    const Bytes earned = {0, 0, 0x04, 0x40, 2, 0, 0, 0, 0, 3, 0};
    EXPECT_EQ(WriteSave("MAST", earned, true), 0u);
    EXPECT_EQ(BackupImage().Export("MAST")->data, earned);

    SetFeatureForNow("unlock", 0);
    EXPECT_EQ(CallByName(kRead, "MAST"), 0u);
    EXPECT_EQ(Read(kData, 11), earned);
    EXPECT_EQ(WriteSave("MAST", unlocked, true), 0u);
    EXPECT_EQ(BackupImage().Export("MAST")->data, unlocked);

    SetFeatureForNow("unlock", 1);
    EXPECT_EQ(WriteSave("MAST", {1, 2, 3}, true), 0u);
    EXPECT_EQ(CallByName(kRead, "MAST"), 0u);
    EXPECT_EQ(Read(kData, 3), (Bytes{1, 2, 3})) << "too short for the patches";
}

}  // namespace
}  // namespace trevask::hle
