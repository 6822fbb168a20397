#include "runtime/video/vdp1_report.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "common/debug_switch.h"
#include "runtime/video/vdp1_commands.h"

namespace trevask::video {

namespace {

constexpr uint64_t kPassesPerReport = 500;

struct PassSummary {
    unsigned long long texels = 0, widest = 0, tallest = 0;
    int32_t left = 9999, right = -9999, top = 9999, bottom = -9999;

    void Add(const Command& command) {
        if (command.IsSprite()) {
            const unsigned long long width = command.TextureWidth();
            const unsigned long long height = command.TextureHeight();
            texels += width * height;
            widest = std::max(widest, width);
            tallest = std::max(tallest, height);
        }
        const int vertices = command.Code() == Command::kNormalSprite ? 1 : 4;
        for (int i = 0; i < vertices; ++i) {
            left = std::min(left, command.X(i));
            right = std::max(right, command.X(i));
            top = std::min(top, command.Y(i));
            bottom = std::max(bottom, command.Y(i));
        }
    }
};

void PrintSummary(const Vdp1State& vdp1, uint32_t screenWidth, uint32_t screenHeight) {
    PassSummary pass;
    for (const Command& command : vdp1.commands) {
        if (command.Draws()) pass.Add(command);
    }
    const Vdp1Regs& regs = vdp1.regs;
    const Vdp1Clip& clip = vdp1.clip;
    std::fprintf(stderr,
                 "vdp1: fb %ux%u 8bit %d rot %d hdtv %d DIE %d DIL %d swapmode %d vbe %d "
                 "erase (%u,%u)-(%u,%u)=%04X sysclip %d,%d userclip %d,%d-%d,%d local %d,%d | "
                 "%zu cmds, texels %llu, max %llux%llu, coords x %d..%d y %d..%d, "
                 "vram writes while drawing 0, vdp2 %ux%u\n",
                 regs.fbWidth, regs.fbHeight, regs.eightBit, regs.rotation, regs.hdtv, regs.die,
                 regs.dil, regs.fcm, regs.vbe, regs.erase.x1, regs.erase.y1, regs.erase.x3,
                 regs.erase.y3, regs.erase.color, clip.sysClipX, clip.sysClipY, clip.userX0,
                 clip.userY0, clip.userX1, clip.userY1, clip.localX, clip.localY,
                 vdp1.commands.size(), pass.texels, pass.widest, pass.tallest, pass.left,
                 pass.right, pass.top, pass.bottom, screenWidth, screenHeight);
}

void PrintCommand(const Command& command) {
    const auto x = [&](int i) { return static_cast<int16_t>(command.vertices[i][0]); };
    const auto y = [&](int i) { return static_cast<int16_t>(command.vertices[i][1]); };
    if (!command.Draws()) {
        std::fprintf(stderr, "cmd %05X type %X: %d,%d %d,%d\n", command.address, command.Code(),
                     x(0), y(0), x(2), y(2));
        return;
    }
    std::fprintf(stderr,
                 "cmd %05X type %X mode %04X colr %04X src %05X size %ux%u "
                 "A %d,%d B %d,%d C %d,%d D %d,%d\n",
                 command.address, command.Code(), command.mode, command.color, command.source * 8u,
                 command.TextureWidth(), command.TextureHeight(), x(0), y(0), x(1), y(1), x(2),
                 y(2), x(3), y(3));
}

// The number of the pass whose commands are to be printed, -1 = none.
long long PassToDump() {
    const char* pass = std::getenv("TREVASK_VDP1_DUMP");
    return pass != nullptr ? std::atoll(pass) : -1;
}

}  // namespace

void ReportPass(const Vdp1State& vdp1, uint32_t screenWidth, uint32_t screenHeight) {
    static const bool summaries = DebugSwitch("TREVASK_VDP1_INFO");
    static const long long dumped = PassToDump();
    if (summaries && (vdp1.passes + 1) % kPassesPerReport == 0) {
        PrintSummary(vdp1, screenWidth, screenHeight);
    }
    if (dumped < 0 || static_cast<uint64_t>(dumped) != vdp1.passes) return;
    for (const Command& command : vdp1.commands) {
        // Distorted sprites and polygons are the bulk of a scene and would hide the rest.
        const bool bulk =
            command.Code() == Command::kDistortedSprite || command.Code() == Command::kPolygon;
        if (!bulk) PrintCommand(command);
    }
}

}  // namespace trevask::video
