#include "port/window/screen/crt_output.h"

#include <algorithm>
#include <cinttypes>
#include <cstdio>
#include <utility>

#include "common/debug_switch.h"
#include "port/core/port.h"
#include "port/window/screen/window.h"
#include "runtime/game_registry.h"
#include "runtime/machine/machine.h"

namespace port {
namespace {

using ostrel::sdl::ArcadeBoard;

constexpr int kLines = 240;

ArcadeBoard BoardOf(const Port& port) {
    // Before its first frame the Saturn shows nothing, so this is what most games will have.
    if (port.frameCounter == 0) return {352, kLines, 59.826106213178456};
    const auto [dots, rate] = port.ScreenMode(true);
    return {static_cast<int>(dots), kLines, rate};
}

}  // namespace

CrtOutput::CrtOutput(Port& game) : screen(BoardOf(game)), port(game) {}

void CrtOutput::Tell() const {
    static constexpr const char* kOutputs[] = {"Off", "TV", "Arcade monitor"};
    static constexpr const char* kScreens[] = {"Auto", "Main", "Second", "Third", "Fourth"};
    constexpr int kColumns = 2560;
    const int output = trevask::FeatureValue("crt_output");
    if (output <= 0) return;
    std::fprintf(stderr,
                 "crt: output %s on screen %s, a mode of %dx%d (super resolution) at %.3f Hz\n",
                 kOutputs[std::min(output, 2)],
                 kScreens[std::clamp(trevask::FeatureValue("crt_display"), 0, 4)], kColumns, kLines,
                 BoardOf(port).rate);
}

void CrtOutput::Follow(Window& window, uint64_t framePeriod) {
    static const bool wanted = trevask::DebugSwitch("TREVASK_CRT_LOOK");
    if (trevask::FeatureValue("crt_output") > 0) {
        const ArcadeBoard board = BoardOf(port);
        TellPicture(framePeriod, board.rate);
        screen.Follow(window.Handle(), board, port.frameCounter);
    }
    look = wanted || screen.OnArcade(window.Handle());
    port.menu.overlay.retro = look;
    setsPace = screen.Paced(window.Handle());
    window.WaitForScreen(setsPace && !port.options.unthrottled);
}

void CrtOutput::TellPicture(uint64_t framePeriod, double rate) {
    const auto& vdp = port.machine->vdp;
    const std::array<uint64_t, 3> picture = {vdp.width, vdp.height, framePeriod};
    if (std::exchange(toldPicture, picture) == picture) return;
    std::fprintf(stderr,
                 "crt: the Saturn's picture is %ux%u at %.3f frames a second (frame %" PRIu64
                 "); the CRT's mode at %.3f Hz\n",
                 vdp.width, vdp.height, 1e9 / static_cast<double>(framePeriod), port.frameCounter,
                 rate);
}

}  // namespace port
