#include "port/disc/disc_files.h"

#include <algorithm>
#include <functional>
#include <gtest/gtest.h>
#include <string>

#include "common/files.h"
#include "tests/support/disc_writer.h"
#include "tests/support/guest_program.h"
#include "tests/support/temporary_folder.h"

namespace {

using Bytes = std::vector<uint8_t>;
namespace fs = std::filesystem;

std::string Text(const port::DiscFiles& files, const char* name) {
    Bytes bytes;
    return files.Read(name, bytes) ? std::string(bytes.begin(), bytes.end()) : "(none)";
}

Bytes Content(std::string_view text) { return {text.begin(), text.end()}; }

TEST(DiscFiles, FindsFilesByBareName) {
    const support::TemporaryFolder folder;
    const support::Disc disc{support::PlainBootArea(0x06020000),
                             {{"A/SELECT.BIN", Content("in A")},
                              {"B/SELECT.BIN", Content("in B")},
                              {"B/TITLE.BIN", Content("title in B")},
                              {"MAIN.BIN", Content("program")},
                              {"TITLE.BIN", Content("title")},
                              {"EMPTY.BIN", {}},
                              {"1/2/3/4/5/6/7/8/DEEP.BIN", Content("deep")},
                              {"1/2/3/4/5/6/7/8/9/DEEPER.BIN", Content("too deep")}},
                             {Bytes(1000 * 2352)}};
    ASSERT_TRUE(support::WriteCueOfTracks(disc, folder / "disc.cue"));
    port::DiscFiles files;
    ASSERT_TRUE(files.Open(folder / "disc.cue"));
    EXPECT_EQ(Text(files, "select.bin"), "in A");
    EXPECT_EQ(Text(files, "TITLE.BIN"), "title");
    EXPECT_EQ(Text(files, "EMPTY.BIN"), "");
    EXPECT_EQ(Text(files, "DEEP.BIN"), "deep");
    for (const char* name : {"DEEPER.BIN", "A/SELECT.BIN", "SELECT.BIN;1", "SELECT", ""}) {
        EXPECT_EQ(Text(files, name), "(none)") << name;
    }
    Bytes bytes;
    EXPECT_TRUE(files.ReadFirstFile(bytes));
    EXPECT_EQ(bytes, Content("program"));

    Bytes bootArea = disc.bootArea;
    bootArea.resize(32768);
    EXPECT_EQ(files.systemArea, bootArea);
    uint8_t sector[2352];
    ASSERT_TRUE(files.ReadSector(16, sector));
    EXPECT_TRUE(std::equal(sector, sector + 6, "\1CD001"));
    EXPECT_FALSE(files.ReadSector(UINT32_MAX - 100, sector));
    EXPECT_EQ(files.AudioSectors(1), 0u) << "the data track";
    EXPECT_EQ(files.AudioSectors(2), 1000u);
    EXPECT_TRUE(files.ReadAudioSector(2, 999, sector));
    EXPECT_FALSE(files.ReadAudioSector(2, 1000, sector));
    EXPECT_FALSE(files.ReadAudioSector(1, 0, sector));
}

TEST(DiscFiles, ReadsDiscsOfAnIndependentTool) {
    if (!support::OutputOf("command -v xorriso")) {
        GTEST_SKIP() << "xorriso is not installed";
    }
    const support::TemporaryFolder folder;
    const auto content = [](int i) { return Bytes(i * 97, static_cast<uint8_t>(i)); };
    const auto name = [](int i) { return 'F' + std::to_string(i) + ".BIN"; };
    constexpr int kFiles = 150;  // more than one sector of directory
    for (int i = 0; i < kFiles; ++i) {
        const fs::path parent = folder / "tree" / (i % 3 ? "" : "SUB") / (i % 6 ? "" : "SUBSUB");
        fs::create_directories(parent);
        ASSERT_TRUE(ostrel::ReplaceFile(parent / name(i), content(i)));
    }
    const std::string iso = folder / "disc.iso";
    ASSERT_TRUE(support::OutputOf("xorriso -as mkisofs -quiet -iso-level 1 -o " + iso + " " +
                                  (folder / "tree").string() + " 2>&1"));
    Bytes disc = *ostrel::ReadFile(iso);
    std::ranges::copy(support::PlainBootArea(), disc.begin());
    ASSERT_TRUE(ostrel::ReplaceFile(iso, disc));

    port::DiscFiles files;
    ASSERT_TRUE(files.Open(iso));
    EXPECT_EQ(files.entries.size(), size_t{kFiles});
    Bytes bytes;
    for (int i = 0; i < kFiles; ++i) {
        ASSERT_TRUE(files.Read(name(i), bytes)) << i;
        EXPECT_EQ(bytes, content(i)) << i;
    }
    ASSERT_TRUE(files.ReadFirstFile(bytes));
    EXPECT_EQ(bytes, content(1)) << "directories are sorted by name";
}

// The disc's root directory holds ONE.BIN, TWO.BIN, THREE.BIN and the folder SUB with FOUR.BIN.
TEST(DiscFiles, DamagedDirectories) {
    const support::TemporaryFolder folder;
    const Bytes whole = support::DataTrack({support::PlainBootArea(),
                                            {{"ONE.BIN", Content("1")},
                                             {"TWO.BIN", Content("2")},
                                             {"THREE.BIN", Content("3")},
                                             {"SUB/FOUR.BIN", Content("4")}},
                                            {}});
    // Where the directory record of a name starts.
    const auto record = [](Bytes& disc, std::string_view name) {
        return std::search(disc.begin() + 20 * 2048, disc.end(), name.begin(), name.end()) - 33;
    };
    const struct {
        const char* what;
        std::function<void(Bytes& disc)> damage;
        const char* files;  // those that can be read; none: the disc is refused
    } cases[] = {
        {"nothing", [](Bytes&) {}, "FOUR.BIN ONE.BIN THREE.BIN TWO.BIN "},
        {"not a Saturn disc", [](Bytes& disc) { disc[5] = 'X'; }, ""},
        {"no file system", [](Bytes& disc) { disc[16 * 2048 + 1] = 'X'; }, ""},
        {"a record shorter than its fields", [&](Bytes& disc) { record(disc, "TWO.BIN")[0] = 33; },
         "ONE.BIN "},
        {"a record over those after it", [&](Bytes& disc) { record(disc, "TWO.BIN")[0] = 255; },
         "ONE.BIN TWO.BIN "},
        {"a name past its record", [&](Bytes& disc) { record(disc, "TWO.BIN")[32] = 200; },
         "ONE.BIN "},
        {"a file of 4 GB", [&](Bytes& disc) { std::fill_n(record(disc, "TWO.BIN") + 10, 4, 255); },
         "FOUR.BIN ONE.BIN THREE.BIN "},
        {"a file past the end of numbers",
         [&](Bytes& disc) { std::fill_n(record(disc, "TWO.BIN") + 2, 4, 255); },
         "FOUR.BIN ONE.BIN THREE.BIN "},
        {"a folder that holds itself",
         [&](Bytes& disc) {
             const auto sub = record(disc, "SUB");
             std::copy_n(sub + 2, 8, record(disc, "FOUR.BIN") + 2);
             record(disc, "FOUR.BIN")[25] = 2;
         },
         "ONE.BIN THREE.BIN TWO.BIN "},
        {"a folder of more than 4 MB, all of it on the disc",
         [&](Bytes& disc) {
             record(disc, "SUB")[12] = 0x44;
             disc.resize(5 << 20);
         },
         "ONE.BIN THREE.BIN TWO.BIN "},
        {"only folders",
         [&](Bytes& disc) {
             for (const char* name : {"ONE.BIN", "TWO.BIN", "THREE.BIN"}) {
                 record(disc, name)[25] = 2;
             }
         },
         ""},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.what);
        Bytes disc = whole;
        expected.damage(disc);
        ASSERT_TRUE(ostrel::ReplaceFile(folder / "disc.iso", disc));
        port::DiscFiles files;
        std::string read;
        if (files.Open(folder / "disc.iso")) {
            Bytes bytes;
            for (const auto& [name, file] : files.entries) {
                if (files.ReadExtent(file, bytes)) read += name + " ";
            }
        }
        EXPECT_EQ(read, expected.files);
    }

    // A start-up program that no console could hold.
    Bytes disc = whole;
    record(disc, "ONE.BIN")[12] = 0x11;
    disc.resize(5 << 20);
    ASSERT_TRUE(ostrel::ReplaceFile(folder / "disc.iso", disc));
    port::DiscFiles files;
    ASSERT_TRUE(files.Open(folder / "disc.iso"));
    Bytes program;
    EXPECT_FALSE(files.ReadFirstFile(program));
}

}  // namespace
