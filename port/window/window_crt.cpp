// The game on a CRT: full screen in its own lines, with a menu that can be read there.
#include <SDL3/SDL.h>
#include <algorithm>
#include <array>
#include <cinttypes>
#include <cstdio>
#include <utility>

#include "common/debug_switch.h"
#include "port/core/port.h"
#include "port/window/resize.h"
#include "port/window/window_loop.h"
#include "runtime/game_registry.h"
#include "runtime/machine/machine.h"

namespace port {
namespace {

constexpr int kCrtLines = 240;

}  // namespace

ostrel::sdl::ArcadeBoard WindowLoop::CrtBoard() const {
    // Before its first frame the Saturn shows nothing, so this is what most games will have.
    if (port.frameCounter == 0) return {352, kCrtLines, 59.826106213178456};
    const auto [dots, rate] = port.ScreenMode(true);
    return {static_cast<int>(dots), kCrtLines, rate};
}

void WindowLoop::TellCrt() const {
    static constexpr const char* kOutputs[] = {"Off", "TV", "Arcade monitor"};
    static constexpr const char* kScreens[] = {"Auto", "Main", "Second", "Third", "Fourth"};
    constexpr int kColumns = 2560;
    const int output = trevask::FeatureValue("crt_output");
    if (output <= 0) return;
    std::fprintf(stderr,
                 "crt: output %s on screen %s, a mode of %dx%d (super resolution) at %.3f Hz\n",
                 kOutputs[std::min(output, 2)],
                 kScreens[std::clamp(trevask::FeatureValue("crt_display"), 0, 4)], kColumns,
                 kCrtLines, CrtBoard().rate);
}

void WindowLoop::FollowCrt() {
    static const bool wanted = trevask::DebugSwitch("TREVASK_CRT_LOOK");
    if (trevask::FeatureValue("crt_output") > 0) {
        const auto& vdp = port.machine->vdp;
        const std::array<uint64_t, 3> picture = {vdp.width, vdp.height, framePeriod};
        const ostrel::sdl::ArcadeBoard board = CrtBoard();
        if (std::exchange(toldPicture, picture) != picture) {
            std::fprintf(
                stderr,
                "crt: the Saturn's picture is %ux%u at %.3f frames a second (frame %" PRIu64
                "); the CRT's mode at %.3f Hz\n",
                vdp.width, vdp.height, 1e9 / static_cast<double>(framePeriod), port.frameCounter,
                board.rate);
        }
        arcade.Follow(window.Handle(), board, port.frameCounter);
    }
    crtLook = wanted || arcade.OnArcade(window.Handle());
    menuRedraw |= std::exchange(port.menu.menu.retro, crtLook) != crtLook;
    pacedByScreen = arcade.Paced(window.Handle());
    window.WaitForScreen(pacedByScreen && !port.options.unthrottled);
}

// To the game's own dots, which are what the menu's CRT look is drawn for.
void WindowLoop::ShrinkMenuBackground() {
    constexpr uint32_t kMostFieldLines = 300;
    const bool interlaced = pictureHeight > kMostFieldLines;
    const uint32_t height = interlaced ? pictureHeight / 2 : pictureHeight;
    const uint32_t width = std::min(pictureWidth, port.ScreenMode(true).dots);
    if (width == 0 || height == 0 || (width == pictureWidth && !interlaced)) return;
    menuBackground = Resize(menuBackground, pictureWidth, pictureHeight, width, height);
    pictureWidth = width;
    pictureHeight = height;
}

}  // namespace port
