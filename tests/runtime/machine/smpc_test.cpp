#include <gtest/gtest.h>
#include <vector>

#include "tests/support/quiet_board.h"

namespace trevask::machine {
namespace {

constexpr uint32_t kIreg0 = 0x00100001, kComreg = 0x0010001F, kOreg0 = 0x00100021;
constexpr uint32_t kSr = 0x00100061, kSf = 0x00100063;

void Command(Machine& m, uint8_t code, std::vector<uint8_t> parameters = {}) {
    for (size_t i = 0; i < parameters.size(); ++i) m.BusWrite8(kIreg0 + i * 2, parameters[i]);
    m.BusWrite8(kSf, 1);
    m.BusWrite8(kComreg, code);
}

// Runs until the command is done and gives the machine time that it took.
uint64_t Wait(Machine& m) {
    const uint64_t start = m.now;
    while (m.BusRead8(kSf) != 0) m.Run();
    return m.now - start;
}

std::vector<uint8_t> Output(Machine& m, size_t count) {
    std::vector<uint8_t> bytes(count);
    for (size_t i = 0; i < count; ++i) bytes[i] = m.BusRead8(kOreg0 + i * 2);
    return bytes;
}

const std::vector<uint8_t> kStatusAfterReset = {0xC0, 0x19, 0x96, 0x11, 0x01, 0x00, 0x00, 0x00,
                                                0x00, 0x04, 0x3D, 0x00, 'S',  'A',  'V',  'E'};

TEST(Smpc, IntbackReportsStatusThenPads) {
    const auto board = QuietBoard();
    Machine& m = *board;
    m.padSource = [](int port) { return static_cast<uint16_t>(port == 0 ? 0x0C00 : 0); };
    Command(m, 0x17, {'S', 'A', 'V', 'E'});
    EXPECT_EQ(Wait(m), 240u);

    Command(m, 0x10, {0x01, 0x0A, 0xF0});
    Wait(m);
    EXPECT_EQ(Output(m, 16), kStatusAfterReset);
    EXPECT_EQ(m.BusRead8(kSr), 0x60);
    EXPECT_EQ(m.BusRead32(0x05FE00A4), 1u << 7);

    m.BusWrite8(kIreg0, 0x80);
    EXPECT_EQ(Wait(m), 1000u);
    EXPECT_EQ(Output(m, 9),
              (std::vector<uint8_t>{0xF1, 0x02, 0xF3, 0xFF, 0xF1, 0x02, 0xFF, 0xFF, 0xFF}));
    EXPECT_EQ(m.BusRead8(kSr), 0xC0);
}

TEST(Smpc, PadsCanBeReadShortlyBeforeTheBlanking) {
    const auto board = QuietBoard();
    Machine& m = *board;
    Command(m, 0x10, {0x01, 0x08, 0xF0});
    Wait(m);
    m.BusWrite8(kIreg0, 0x80);
    Wait(m);
    EXPECT_EQ(m.vdp.line, 224 - 16);
    EXPECT_EQ(m.BusRead8(kSr), 0xC0);
}

// Too late for this frame's pads: the blanking ends the request, and the guest goes on.
TEST(Smpc, ARequestDoesNotOutliveTheFrame) {
    const auto board = QuietBoard();
    Machine& m = *board;
    while (m.vdp.line < 224 - 10) m.Run();
    Command(m, 0x10, {0x01, 0x08, 0xF0});
    Wait(m);
    m.BusWrite8(kIreg0, 0x80);
    m.RunFrame();
    EXPECT_EQ(m.BusRead8(kSf), 0);
}

TEST(Smpc, ASecondCommandIsDroppedWhileOneIsPending) {
    const auto board = QuietBoard();
    Machine& m = *board;
    Command(m, 0x02);
    Command(m, 0x06);
    Wait(m);
    EXPECT_TRUE(m.slaveRunning);
    EXPECT_FALSE(m.m68kRunning);
    EXPECT_EQ(m.smpcCommandCounts[0x02], 1u);
    EXPECT_EQ(m.smpcCommandCounts[0x06], 0u);
}

TEST(Smpc, AClockChangeEndsWithAnNmi) {
    const auto board = QuietBoard();
    Machine& m = *board;
    Command(m, 0x0E);
    EXPECT_EQ(Wait(m), 200'000u);
    EXPECT_EQ(m.clockRate, 28'636'364u);
    EXPECT_EQ(m.master.pendingVector, 11);
    EXPECT_EQ(m.vdp.line, 0);
}

}  // namespace
}  // namespace trevask::machine
