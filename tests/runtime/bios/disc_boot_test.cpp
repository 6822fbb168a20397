#include <algorithm>
#include <cstring>
#include <filesystem>
#include <gtest/gtest.h>
#include <memory>
#include <random>

#include "common/files.h"
#include "runtime/bios/services.h"
#include "runtime/host_slots.h"
#include "runtime/machine/machine.h"
#include "tests/support/disc_writer.h"
#include "tests/support/temporary_folder.h"

namespace trevask {
namespace {

using Bytes = std::vector<uint8_t>;

constexpr uint32_t kLoadAddress = 0x06010000;
constexpr uint32_t kSectorSize = 2048;

struct Results {
    uint32_t crc, run, blankings;
};

// What the guest holds in its registers once it rests.
Results RunDisc(const Bytes& track, const Bytes& program) {
    auto board = std::make_unique<machine::Machine>();
    hle::Install(*board,
                 {Bytes(track.begin(), track.begin() + 16 * kSectorSize), program, kLoadAddress});
    board->tracks = {{1, 4, 150}};
    board->leadOut = 150 + static_cast<uint32_t>(track.size() / kSectorSize);
    board->Reset(true);
    board->master.dispatch = hle::ServeBios;
    for (int frame = 0; frame < 400; ++frame) board->RunFrame();
    const uint32_t* registers = board->master.R;
    return {registers[8], registers[9], registers[10]};
}

uint32_t Crc32(const Bytes& bytes) {
    uint32_t crc = ~0u;
    for (uint8_t byte : bytes) {
        crc ^= byte;
        for (int bit = 0; bit < 8; ++bit) crc = crc >> 1 ^ (0xEDB88320 & -(crc & 1));
    }
    return ~crc;
}

// A disc boots by itself, and its program does what a game does first.
TEST(DiscBoot, AProgramReadsItsDiscAndKeepsASave) {
    const auto program = ostrel::ReadFile(KORVANE_GUEST_DIR "/disc_and_saves.bin");
    if (!program) GTEST_SKIP() << "no cross tools";
    Bytes data(230 * kSectorSize + 77);
    std::mt19937 random(1);
    std::ranges::generate(data, [&] { return static_cast<uint8_t>(random()); });
    const Bytes track = support::DataTrack(
        {support::PlainBootArea(kLoadAddress), {{"START.BIN", *program}, {"DATA.BIN", data}}, {}});
    SetDiscSectorReader([&](uint32_t sector, uint8_t* out) {
        const size_t offset = (size_t{sector} - 150) * kSectorSize;
        if (sector < 150 || offset >= track.size()) return false;
        std::memcpy(out, &track[offset], kSectorSize);
        return true;
    });

    const support::TemporaryFolder folder;
    for (uint32_t run = 1; run <= 2; ++run) {
        hle::OpenBackup(folder / "backup.bin");
        const Results results = RunDisc(track, *program);
        EXPECT_EQ(results.crc, Crc32(data));
        EXPECT_EQ(results.run, run);
        EXPECT_GT(results.blankings, 80u) << "200 sectors at 150 a second";
    }
    SetDiscSectorReader(nullptr);
}

}  // namespace
}  // namespace trevask
