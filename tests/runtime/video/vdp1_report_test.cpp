#include "runtime/video/vdp1_report.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <string>

#include "tests/support/vdp1_board.h"

namespace trevask::test {
namespace {

using video::Command;

// The switches are read once, so one test has to do for both.
TEST(Vdp1Report, PrintsTheChosenPassAndASummaryNowAndThen) {
    setenv("TREVASK_VDP1_INFO", "", 1);
    setenv("TREVASK_VDP1_DUMP", "1", 1);
    video::Vdp1State vdp1;
    Command sprite = MakeCommand(Command::kNormalSprite, 0x40, 0x1234, {{{-5, 7}, {99, 99}}});
    sprite.address = 0x20;
    sprite.source = 0x100;
    sprite.size = 2 << 8 | 10;
    vdp1.commands = {sprite, MakeCommand(Command::kPolygon, 0, 0, {{{1, 2}, {3, 40}}}),
                     MakeCommand(Command::kSystemClip, 0, 0, {{{0, 0}, {0, 0}, {319, 223}}})};
    const auto pass = [&](uint64_t number) {
        vdp1.passes = number;
        testing::internal::CaptureStderr();
        video::ReportPass(vdp1, 320, 224);
        return testing::internal::GetCapturedStderr();
    };
    EXPECT_EQ(pass(0), "");
    EXPECT_EQ(pass(1),
              "cmd 00020 type 0 mode 0040 colr 1234 src 00800 size 16x10 A -5,7 B 99,99 C 0,0 D "
              "0,0\n"
              "cmd 00000 type 9: 0,0 319,223\n");
    EXPECT_EQ(pass(499),
              "vdp1: fb 512x256 8bit 0 rot 0 hdtv 0 DIE 0 DIL 0 swapmode 0 vbe 0 erase "
              "(0,0)-(0,0)=0000 sysclip 512,256 userclip 0,0-512,256 local 0,0 | 3 cmds, texels "
              "160, max 16x10, coords x -5..3 y 0..40, vram writes while drawing 0, vdp2 "
              "320x224\n");
}

}  // namespace
}  // namespace trevask::test
