// A program without translated code of its own, as it is built where no disc of ours can be made,
// takes in a player's.
#include "runtime/dispatch/code/joined_code.h"

#include <gtest/gtest.h>
#include <string_view>

#include "common/files.h"
#include "runtime/dispatch/attach.h"
#include "runtime/dispatch/dispatcher_state.h"
#include "runtime/dispatch/guest_calls.h"
#include "runtime/game_registry.h"
#include "tests/support/sh2_board.h"
#include "tests/support/temporary_folder.h"

namespace trevask {

extern const char g_codeMark[];
Game& RegisterGame() { return TheGame(); }

namespace {

TEST(JoinedCode, RunsInAProgramThatHasNoneOfItsOwn) {
    const support::TemporaryFolder folder;
    auto library = ostrel::ReadFile(KORVANE_JOINED_LIBRARY);
    ASSERT_TRUE(library);
    const std::string_view mark = g_codeMark;
    library->insert(library->end(), mark.begin(), mark.end());
    ASSERT_TRUE(ostrel::ReplaceFile(folder / "code.so", *library));

    support::Sh2Board board;
    board.Place(0x06010000, {0x4F22, 0xB00D, 0xE103, 0x4F26, 0x000B, 0x0009});
    board.Place(0x06010020, {0x7005, 0x4110, 0x8BFC, 0x000B, 0x0009});
    board.Place(board.kProgram, {0x4A0B, 0x0009, 0xAFFE, 0x0009});  // jsr @r10, and wait.
    Attach(*board.machine, {});
    JoiningCode joining(folder / "code.so");
    while (!joining.GoOn()) continue;
    ASSERT_FALSE(joining.IsRefused());
    board.cpu.R[10] = 0x06010000;
    board.cpu.Advance(1000, 0);
    EXPECT_EQ(board.cpu.R[0], 15u);
    EXPECT_EQ(board.cpu.PC, board.kProgram + 4);
    CountCalls(*g_dispatcher);
    EXPECT_EQ(g_dispatcher->counters.callsMade, 1u);
}

}  // namespace
}  // namespace trevask
