#include <algorithm>
#include <gtest/gtest.h>

#include "common/files.h"
#include "runtime/bytes.h"
#include "tests/support/library_disc.h"
#include "tests/support/program_run.h"
#include "tests/support/temporary_folder.h"

namespace {

using Bytes = std::vector<uint8_t>;

// Where the guest program leaves its results in the low work RAM.
struct Results {
    explicit Results(const Bytes& memory)
        : loadedAt(trevask::Load32(&memory[0xFFF00])), pads(trevask::Load32(&memory[0xFFF04])) {}

    uint32_t loadedAt, pads;
};

class GameLibrary : public testing::Test {
  protected:
    void SetUp() override {
        if (!support::WriteLibraryDisc(folder / "disc.iso")) GTEST_SKIP() << "no cross tools";
        ASSERT_TRUE(ostrel::ReplaceFile(folder / "movie", "130 1000 4000\n150 8408 0800\n"));
    }

    support::ProgramRun Run(const std::string& options, const std::string& settings) {
        const std::string at = folder.path;
        return support::RunKorvane("--headless --frames 160 --disc " + at + "/disc.iso --movie " +
                                       at + "/movie --dump-ram " + at + "/ " + options,
                                   settings);
    }

    Results LoadedFile() {
        const auto memory = ostrel::ReadFile(folder / "low.bin").value_or(Bytes(0x100000));
        EXPECT_TRUE(std::equal(data.begin(), data.end(), memory.begin()));
        const Results results(memory);
        EXPECT_EQ(results.pads, 0x84080800);
        return results;
    }

    support::TemporaryFolder folder;
    const Bytes data = support::LibraryDiscData();
};

TEST_F(GameLibrary, NativeRoutinesDoWhatTheGamesOwnDo) {
    const std::string table = folder / "table";
    Run("", "TREVASK_NO_LIFTS=1 TREVASK_WRITE_FINGERPRINTS=" + table);
    const uint32_t loadedByDrive = LoadedFile().loadedAt;
    // The table may know other discs too.
    const std::string another = "GFS Open = 0123456789abcdef\n";
    ostrel::ReplaceFile(table, another + ostrel::ReadTextFile(table).value_or(""));

    for (const std::string& settings : {std::string(), "TREVASK_FINGERPRINTS=" + table}) {
        for (const char* mode : {"native", "free"}) {
            EXPECT_EQ(Run(std::string("--cpu ") + mode, settings).status, 0);
            EXPECT_LT(LoadedFile().loadedAt + 5, loadedByDrive) << mode << settings;
        }
    }
}

TEST_F(GameLibrary, TheManagerChipAnswersAsTheNativeRoutineWould) {
    const support::ProgramRun run = Run("", "TREVASK_PER_CHECK=1");
    LoadedFile();
    EXPECT_NE(run.errors.find("requests checked against the chip: status differs in 0, the "
                              "controller data's layout in 0, buttons in 0\n"),
              std::string::npos)
        << run.errors;
}

}  // namespace
