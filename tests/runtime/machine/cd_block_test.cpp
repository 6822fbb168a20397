#include "runtime/machine/cd_block.h"

#include <array>
#include <cstring>
#include <gtest/gtest.h>
#include <memory>
#include <random>
#include <vector>

#include "runtime/host_slots.h"
#include "runtime/machine/machine.h"

namespace trevask::machine {
namespace {

using Registers = std::array<uint16_t, 4>;

constexpr uint32_t kFirstSector = 150;
constexpr uint32_t kSectorSize = 2048;

constexpr uint16_t kDataReady = 0x0002, kSectorRead = 0x0004, kBufferFull = 0x0008,
                   kPlayEnded = 0x0010;

// A disc of random sectors, and the CD block as a guest reaches it.
class CdBlock : public testing::Test {
  protected:
    CdBlock() : board(std::make_unique<Machine>()), disc(700 * kSectorSize) {
        std::mt19937 random(1);
        for (uint8_t& byte : disc) byte = static_cast<uint8_t>(random());
        SetDiscSectorReader([this](uint32_t sector, uint8_t* buffer) {
            const size_t offset = (size_t{sector} - kFirstSector) * kSectorSize;
            if (sector < kFirstSector || offset >= disc.size()) return false;
            std::memcpy(buffer, &disc[offset], kSectorSize);
            return true;
        });
        board->tracks = {{1, 4, kFirstSector}, {2, 0, 650}, {3, 0, 0x01'2345}};
        board->leadOut = 0x02'3456;
        board->Reset(true);
    }
    ~CdBlock() override { SetDiscSectorReader(nullptr); }

    uint16_t Hirq() { return board->BusRead16(0x05890008); }

    Registers Response() {
        Registers response;
        for (uint32_t i = 0; i < 4; ++i) response[i] = board->BusRead16(0x05890018 + 4 * i);
        return response;
    }

    Registers Command(const Registers& command) {
        board->BusWrite16(0x05890008, 0);
        for (uint32_t i = 0; i < 4; ++i) board->BusWrite16(0x05890018 + 4 * i, command[i]);
        EXPECT_TRUE(Hirq() & 1) << "command not done";
        return Response();
    }

    void Play(uint32_t sector, uint32_t count) {
        Command({static_cast<uint16_t>(0x1080 | sector >> 16), static_cast<uint16_t>(sector),
                 static_cast<uint16_t>(0x80 | count >> 16), static_cast<uint16_t>(count)});
    }

    void Step(uint32_t times) {
        while (times-- > 0) board->CdPeriodic();
    }

    uint32_t Buffered() { return Command({0x5100, 0, 0, 0})[3]; }

    uint16_t Data() { return board->BusRead16(0x05818000); }

    std::unique_ptr<Machine> board;
    std::vector<uint8_t> disc;
};

TEST_F(CdBlock, SignsItselfAfterReset) {
    EXPECT_EQ(Response(), (Registers{0x0043, 0x4442, 0x4C4F, 0x434B}));
}

// The guest is now and then slower than the drive, so that the buffer fills and reading resumes.
TEST_F(CdBlock, PlayedSectorsArriveWholeAndInOrder) {
    constexpr uint32_t kSectors = 600;
    std::mt19937 random(2);
    std::vector<uint8_t> read;
    uint32_t timesFull = 0;
    Play(kFirstSector, kSectors);
    while (read.size() < kSectors * kSectorSize) {
        board->BusWrite16(0x05890008, 0);
        Step(random() % 300);
        timesFull += (Hirq() & kBufferFull) != 0;
        const uint32_t buffered = Buffered();
        ASSERT_LE(buffered, 200u);
        const uint16_t count = static_cast<uint16_t>(random() % (buffered + 1));
        Command({0x6300, 0, 0, count});
        for (uint32_t i = 0; i < count * kSectorSize / 2; ++i) {
            const uint16_t word = Data();
            read.push_back(word >> 8);
            read.push_back(static_cast<uint8_t>(word));
        }
        EXPECT_EQ(Data(), 0xFFFF) << "past the transfer";
        Command({0x0600, 0, 0, 0});
    }
    EXPECT_GT(timesFull, 1u);
    EXPECT_TRUE(read == std::vector<uint8_t>(disc.begin(), disc.begin() + kSectors * kSectorSize));
    EXPECT_EQ(Command({0x0000, 0, 0, 0})[0], 0x0180) << "paused";
}

TEST_F(CdBlock, ReadingEndsWithItsLastSector) {
    Play(kFirstSector, 10);
    EXPECT_EQ(Response()[0], 0x0480) << "seeking";
    Step(9);
    EXPECT_EQ(Hirq() & (kSectorRead | kPlayEnded), kSectorRead);
    Step(1);
    EXPECT_TRUE(Hirq() & kPlayEnded);
    Step(5);
    EXPECT_EQ(Buffered(), 10u);
}

TEST_F(CdBlock, PlayWithAFullBufferWaitsForRoom) {
    Play(kFirstSector, 400);
    Step(250);
    EXPECT_TRUE(Hirq() & kBufferFull);
    Play(700, 1);  // Elsewhere, with the old sectors still there.
    Step(3);
    EXPECT_TRUE(Hirq() & kBufferFull);
    EXPECT_EQ(Buffered(), 200u);
    Command({0x6200, 0, 0, 5});
    Step(3);
    EXPECT_EQ(Buffered(), 196u);
    EXPECT_EQ(Command({0x5400, 195, 0, 1}), (Registers{0x0100, 700, 0, 0}));
}

TEST_F(CdBlock, CommandsNameARangeOfSectors) {
    Play(kFirstSector, 10);
    Step(10);
    const struct {
        uint16_t position, number;
        uint32_t sectors, first;
    } cases[] = {
        {0, 0xFFFF, 10, 150}, {0xFFFF, 0xFFFF, 1, 159}, {3, 2, 2, 153}, {8, 5, 2, 158},
        {10, 1, 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.position << ", " << c.number);
        Command({0x5200, c.position, 0, c.number});
        EXPECT_EQ(Command({0x5300, 0, 0, 0})[1], c.sectors * 1024);
        EXPECT_EQ(Command({0x5400, c.position, 0, c.number})[1], c.first);
    }
    Command({0x6200, 3, 0, 2});
    EXPECT_EQ(Buffered(), 8u);
    EXPECT_EQ(Command({0x5400, 3, 0, 1})[1], 155);
}

TEST_F(CdBlock, TableOfContentsNamesEveryTrack) {
    EXPECT_EQ(Command({0x0200, 0, 0, 0})[1], 204);
    EXPECT_TRUE(Hirq() & kDataReady);
    std::array<uint16_t, 205> words;
    for (uint16_t& word : words) word = Data();
    std::array<uint16_t, 205> expected;
    expected.fill(0xFFFF);
    const uint16_t tracks[] = {0x4100, 150, 0x0100, 650, 0x0101, 0x2345};
    const uint16_t ends[] = {0x4101, 0, 0x0103, 0, 0x0102, 0x3456};
    std::ranges::copy(tracks, expected.begin());
    std::ranges::copy(ends, expected.begin() + 198);
    EXPECT_EQ(words, expected);
    EXPECT_EQ(Command({0x0600, 0, 0, 0}), (Registers{0x0100, 204, 0, 0}));
    EXPECT_EQ(Command({0x0600, 0, 0, 0}), (Registers{0x01FF, 0xFFFF, 0, 0}));
}

TEST_F(CdBlock, ReportsWhereTheDriveStands) {
    const struct {
        const char* what;
        Registers command, report;
    } cases[] = {
        {"to a track's start", {0x1181, 0x2345, 0, 0}, {0x0180, 0x0103, 0x0101, 0x2345}},
        {"stays there", {0x11FF, 0xFFFF, 0, 0}, {0x0180, 0x0103, 0x0101, 0x2345}},
        {"into a track", {0x1180, 651, 0, 0}, {0x0180, 0x0102, 0x0100, 651}},
        {"stops", {0x1100, 0, 0, 0}, {0x02FF, 0xFFFF, 0xFFFF, 0xFFFF}},
        {"stopped still", {0x0000, 0, 0, 0}, {0x02FF, 0xFFFF, 0xFFFF, 0xFFFF}},
    };
    for (const auto& c : cases) EXPECT_EQ(Command(c.command), c.report) << c.what;

    Step(1);
    EXPECT_EQ(Response()[0], 0x22FF) << "a report of the drive's own, once the response was read";
}

TEST_F(CdBlock, SaysOnceWhatItCannotDo) {
    testing::internal::CaptureStderr();
    Command({0x0102, 3, 4, 5});
    Command({0x0102, 3, 4, 5});
    Play(900, 2);  // Beyond the disc's data.
    Step(2);
    Command({0x6100, 0, 0, 0xFFFF});
    for (uint32_t i = 0; i < kSectorSize; ++i) ASSERT_EQ(Data(), 0);
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "CD drive: command 01 is not one this machine knows (0102 0003 0004 0005)\n"
              "trevask: disc sector 900 cannot be read; it reads as zeros\n");
}

}  // namespace
}  // namespace trevask::machine
