// Random routines on the whole board: both processors call them at their starts and in their midst,
// with interrupts at any time, while transfers put other routines in their places. What comes of it
// must not depend on the translation, since players with and without one play together.
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <gtest/gtest.h>
#include <iterator>
#include <memory>
#include <random>
#include <span>
#include <string_view>
#include <vector>

#include "runtime/bytes.h"
#include "runtime/dispatch/attach.h"
#include "runtime/dispatch/dispatcher_state.h"
#include "runtime/dispatch/reports/run_report.h"
#include "runtime/game_registry.h"
#include "runtime/machine/machine.h"
#include "runtime/translated_code.h"
#include "runtime/video/renderer.h"

namespace trevask {
namespace {

using machine::Machine;
using machine::SH2;

// Each processor has a copy of the caller, with its data behind it, and a script of its own.
constexpr uint32_t kCallers = 0x06001000, kCallerSize = 0x400, kStacks = 0x06008000,
                   kVectors = 0x06000000, kCode = 0x06010000, kCodeSize = 0x10000,
                   kCodeCopy = 0x06040000, kScripts = 0x06060000, kScriptSize = 0x8000,
                   kPositions = 0x06004000;
constexpr uint16_t kCaller[] = {
    0xDF1F, 0xE000, 0x400E,                  // mov.l stack,r15; mov #0,r0; ldc r0,sr
    0xD11F, 0x6012, 0x6203, 0x7240, 0x2122,  // One step on: mov.l position,r1; mov.l @r1,r0; ...
    0xD31D, 0x2039, 0xDE1D, 0x3E0C,          // and at the end from the start again.
    0x60E6, 0x401E, 0x60E6, 0x61E6,          // mov.l @r14+,r0; ldc r0,gbr; mov.l @r14+,r0; ...
    0x62E6, 0x63E6, 0x64E6, 0x65E6, 0x66E6, 0x67E6, 0x68E6,
    0x69E6, 0x6AE6, 0x6BE6, 0x6CE6, 0x6DE6, 0x400B, 0x60E6,  // jsr @r0; mov.l @r14+,r0
    0xAFE0, 0x0009,                                          // bra to the start; nop
};
constexpr uint32_t kCallerData = 0x80;  // The stack, the position's place, the mask and the script.
constexpr uint32_t kInterrupt = 0x100, kTransfer = 0x180;
constexpr uint16_t kInterruptCode[] = {
    0x2F06, 0x2F16, 0xD103, 0xD004, 0x2102,  // Opens the SCU's mask, which every interrupt closes.
    0x61F6, 0x60F6, 0x002B, 0x0009, 0x0009,  // rte; nop
    0x25FE, 0x00A0, 0x0000, 0xBFF8,
};
constexpr uint16_t kTransferCode[] = {
    0xD306, 0x2342, 0x1351, 0x1362, 0x5033, 0xD005, 0x1303,  // From r4 to r5, r6 longs.
    0x5033, 0xE000, 0x000B, 0x1303, 0x0009, 0x0009, 0x0009,  // rts
    0xFFFF, 0xFF80, 0x0000, 0x5A11,
};

class RandomPrograms : public testing::Test {
  protected:
    static void Place(Machine& board, uint32_t address, std::span<const uint16_t> opcodes) {
        for (const uint16_t opcode : opcodes) {
            Store16(&board.highRam[address & 0xFFFFF], opcode);
            address += 2;
        }
    }
    static void Set(Machine& board, uint32_t address, uint32_t value) {
        Store32(&board.highRam[address & 0xFFFFF], value);
    }

    uint32_t Below(size_t limit) { return static_cast<uint32_t>(random() % limit); }

    uint32_t RandomValue() {
        static constexpr uint32_t kPlaces[] = {
            0x06088000, 0x26088000, 0x00280000, 0x20280000, 0x00010000,
            0x05C00000, 0x25E00000, 0xFFFFFE10, 0xFFFFFF00, 0x01000000,  // The other processor
        };
        if (Below(3) == 0) return Below(64) - 32;
        return kPlaces[Below(std::size(kPlaces))] + 4 * Below(512);
    }

    // Places in the routine, and instructions to put there.
    uint32_t SelfOverwriting(const Machine& board, uint32_t routine) {
        switch (Below(3)) {
            case 0: return routine + 2 * Below(60);
            case 1: return Load32(&board.highRam[(kCode & 0xFFFFF) + 2 * Below(kCodeSize / 4)]);
            default: return RandomValue();
        }
    }

    // GBR, the routine, r1 to r13 and r0 for each call.
    void WriteScript(Machine& board, uint32_t place, uint32_t transfer) {
        std::vector<uint32_t> routines;
        for (const BlockTable& table : std::span(g_blockTables, g_blockTableCount)) {
            for (const FunctionRecord& function : std::span(table.functions, table.functionCount)) {
                routines.push_back(function.address);
            }
        }
        for (const uint32_t end = place + kScriptSize; place != end; place += 64) {
            for (uint32_t i = 0; i < 64; i += 4) Set(board, place + i, RandomValue());
            const uint32_t routine = routines[Below(routines.size())];
            for (uint32_t i = 0; overwrites && i < 64; i += 4) {
                Set(board, place + i, SelfOverwriting(board, routine));
            }
            if (Below(8) != 0) {
                Set(board, place + 4, routine + (Below(3) == 0 ? 2 * Below(50) : 0));
                continue;
            }
            // Another routine comes to its place, or it comes back itself.
            const uint32_t other = Below(2) == 0 ? routine : routines[Below(routines.size())];
            Set(board, place + 4, transfer);
            Set(board, place + 20, other - kCode + kCodeCopy);
            Set(board, place + 24, routine);
            Set(board, place + 28, 32);
        }
    }

    void Prepare(Machine& board) {
        board.Reset(true);
        for (const BlockTable& table : std::span(g_blockTables, g_blockTableCount)) {
            for (const BlockRecord& block : std::span(table.blocks, table.blockCount)) {
                std::memcpy(&board.highRam[block.address & 0xFFFFF], block.code, 2 * block.length);
            }
        }
        std::memcpy(&board.highRam[kCodeCopy & 0xFFFFF], &board.highRam[kCode & 0xFFFFF],
                    kCodeSize);
        for (uint32_t i = 0; i < 2; ++i) {
            const uint32_t caller = kCallers + i * kCallerSize, data = caller + kCallerData;
            Place(board, caller, kCaller);
            Place(board, caller + kInterrupt, kInterruptCode);
            Place(board, caller + kTransfer, kTransferCode);
            Set(board, data, kStacks - i * 0x1000);
            Set(board, data + 4, kPositions + 4 * i);
            Set(board, data + 8, kScriptSize - 64);
            Set(board, data + 12, kScripts + i * kScriptSize);
            WriteScript(board, kScripts + i * kScriptSize, caller + kTransfer);
            // Exceptions begin anew; of the interrupts, half do and half come back.
            for (uint32_t vector = 0; vector < 128; ++vector) {
                const bool comesBack = vector >= 0x40 && vector % 2 != 0;
                Set(board, kVectors + 0x200 * i + 4 * vector,
                    caller + (comesBack ? kInterrupt : 0));
            }
        }
        board.slaveRunning = true;
    }

    static void Restart(SH2& cpu) {
        const uint32_t i = cpu.master ? 0 : 1;
        cpu.PC = kCallers + i * kCallerSize;
        cpu.VBR = kVectors + i * 0x200;
        cpu.SR = 0;
        cpu.inDelaySlot = cpu.sleeping = 0;
        constexpr uint32_t kDmaOperation = 0xFFFFFFB0;
        cpu.Write32(kDmaOperation, 1);
        cpu.RecalcInterrupts();
    }

    static uint64_t Hash(const Machine& board) {
        const auto hashOf = [](const void* bytes, size_t size) {
            return std::hash<std::string_view>()({static_cast<const char*>(bytes), size});
        };
        uint64_t hash = hashOf(board.highRam.data(), board.highRam.size()) * 3 +
                        hashOf(board.lowRam.data(), board.lowRam.size());
        for (const SH2* cpu : {&board.master, &board.slave}) {
            hash = hash * 5 + hashOf(cpu->R, sizeof cpu->R) + cpu->PC;
        }
        return hash;
    }

    // After each frame.
    std::vector<uint64_t> Play(uint32_t seed, bool translated) {
        random.seed(seed);
        const auto board = std::make_unique<Machine>();
        Prepare(*board);
        if (!translated) setenv("TREVASK_NO_BLOCKS", "1", 1);
        RegisterGame();
        Attach(*board, {});
        unsetenv("TREVASK_NO_BLOCKS");
        board->renderer->SetMode(video::Renderer::Mode::Gpu, {});
        std::vector<uint64_t> hashes;
        for (int frame = 0; frame < 12; ++frame) {
            // Sooner or later both are in endless loops.
            if (frame % 3 == 0) {
                Restart(board->master);
                Restart(board->slave);
            }
            board->RunFrame();
            hashes.push_back(Hash(*board));
        }
        taken += g_dispatcher->counters.functionsTakenUp;
        Finish();
        return hashes;
    }

    std::mt19937 random;
    bool overwrites = false;  // The routines write over themselves.
    uint64_t taken = 0;
};

TEST_F(RandomPrograms, RunAlikeTranslatedOrNot) {
    for (uint32_t seed = 0; seed < 6; ++seed) {
        overwrites = seed % 2 != 0;
        testing::internal::CaptureStderr();  // The board has much to complain of.
        const auto translated = Play(seed, true), untranslated = Play(seed, false);
        testing::internal::GetCapturedStderr();
        const auto apart = std::ranges::mismatch(translated, untranslated).in1;
        EXPECT_TRUE(apart == translated.end())
            << "seed " << seed << ", frame " << apart - translated.begin();
    }
    EXPECT_GT(taken, 1000u);
}

}  // namespace
}  // namespace trevask
