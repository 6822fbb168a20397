#include <gtest/gtest.h>
#include <vector>

#include "tests/support/quiet_board.h"

namespace trevask::machine {
namespace {

TEST(Scheduler, ASecondHas44100Samples) {
    for (const bool fast : {false, true}) {
        const auto board = QuietBoard();
        board->SetClock(fast);
        const uint64_t first = board->nextSample;
        EXPECT_EQ(first, 608u);
        for (uint32_t i = 0; i < kSampleRate; ++i) board->SoundCatchUp(board->nextSample);
        EXPECT_EQ(board->nextSample - first, board->clockRate);
    }
}

TEST(Scheduler, AFrameHas263Lines) {
    const auto board = QuietBoard();
    board->RunFrame();
    const uint64_t first = board->now;
    for (int i = 0; i < 10; ++i) board->RunFrame();
    EXPECT_EQ(board->now - first, 10u * 263 * 1708);
    EXPECT_NEAR(board->LineRate(), 15718.1, 0.1);
    EXPECT_EQ(board->FrameLines(), 263);
    board->Vdp2WriteRegister(0, 0x80C0);
    EXPECT_EQ(board->FrameLines(), 262.5);
}

// Takes the place of guest code: notes each stretch that the scheduler asks for and runs it whole.
struct Stretch {
    bool master;
    uint64_t from, to;
    bool operator==(const Stretch&) const = default;
};

struct Recorder {
    explicit Recorder(Machine& machine) {
        for (SH2* cpu : {&machine.master, &machine.slave}) {
            cpu->sleeping = 0;
            cpu->dispatch = &Note;
            cpu->dispatchData = this;
        }
        machine.slaveRunning = true;
    }

    static bool Note(SH2& cpu, uint64_t target, void* data) {
        auto& stretches = static_cast<Recorder*>(data)->stretches;
        stretches.push_back({cpu.master, cpu.cycles, target});
        cpu.cycles = target;
        return true;
    }

    std::vector<Stretch> stretches;
};

TEST(Scheduler, ProcessorsRunWholeSpansWhileNeitherWaitsForTheOther) {
    const auto board = QuietBoard();
    Recorder recorder(*board);
    board->Run();
    EXPECT_EQ(recorder.stretches, (std::vector<Stretch>{{true, 0, 608}, {false, 0, 608}}));
}

TEST(Scheduler, AWaitingProcessorSeesTheOtherEvery32Cycles) {
    const auto board = QuietBoard();
    Recorder recorder(*board);
    board->master.spinning = 1;
    board->Run();
    ASSERT_EQ(recorder.stretches.size(), 2u * 608 / 32);
    EXPECT_EQ(recorder.stretches[1], (Stretch{false, 0, 32}));
    EXPECT_EQ(recorder.stretches[2], (Stretch{true, 32, 64}));
}

TEST(Scheduler, ASignalBringsTheProcessorsCloseFor20000Cycles) {
    const auto board = QuietBoard();
    Recorder recorder(*board);
    board->BusWrite16(0x01000000, 0);
    EXPECT_EQ(board->master.yieldRequest, 1);
    EXPECT_NE(board->slave.FTCSR & 0x80, 0);
    while (board->now < 30'000) board->Run();
    uint64_t close = 0;
    for (const Stretch& stretch : recorder.stretches) {
        if (stretch.master && stretch.to - stretch.from <= 32) close += stretch.to - stretch.from;
    }
    EXPECT_GE(close, 20'000u);
    EXPECT_LT(close, 20'100u);
}

}  // namespace
}  // namespace trevask::machine
