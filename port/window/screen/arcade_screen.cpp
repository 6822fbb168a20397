#include "port/window/screen/arcade_screen.h"

#include <SDL3/SDL_error.h>
#include <SDL3/SDL_stdinc.h>
#include <SDL3/SDL_timer.h>
#include <cinttypes>
#include <cmath>
#include <cstdio>
#include <utility>

namespace ostrel::sdl {
namespace {

double RateOf(const SDL_DisplayMode& mode) {
    if (mode.refresh_rate_denominator == 0) return mode.refresh_rate;
    return static_cast<double>(mode.refresh_rate_numerator) / mode.refresh_rate_denominator;
}

void SetMode(SDL_Window* window, const SDL_DisplayMode& mode) {
    if (SDL_SetWindowFullscreenMode(window, &mode)) {
        std::fprintf(stderr, "full screen: arcade mode %dx%d at %.3f Hz (%d/%d)\n", mode.w, mode.h,
                     mode.refresh_rate, mode.refresh_rate_numerator, mode.refresh_rate_denominator);
    } else {
        std::fprintf(stderr, "full screen %dx%d at %.2f Hz: %s\n", mode.w, mode.h,
                     mode.refresh_rate, SDL_GetError());
    }
}

void TellNoMode(ModeKind kind, const ArcadeBoard& board) {
    constexpr int kUsualLines = 240;
    if (kind == ModeKind::Exact) {
        std::fprintf(stderr,
                     "full screen: the screen has no %dx%d mode near %.2f Hz; full screen stays at "
                     "its own resolution\n",
                     board.width, board.lines, board.rate);
        return;
    }
    std::fprintf(stderr,
                 "full screen: the screen has no super resolution (%d columns or more) of %d "
                 "lines%s, nor %dx%d, near %.2f Hz; full screen stays at its own resolution\n",
                 kSuperColumns, board.lines, board.lines < kUsualLines ? " or of 240" : "",
                 board.width, board.lines, board.rate);
}

// The desktop's own where no mode suits.
void EnterArcadeMode(SDL_Window* window, ModeKind kind, int displaySetting,
                     const ArcadeBoard& board) {
    if (kind == ModeKind::Desktop) {
        SDL_SetWindowFullscreenMode(window, nullptr);
        return;
    }
    int count = 0;
    SDL_DisplayMode** const found =
        SDL_GetFullscreenDisplayModes(ChooseDisplay(displaySetting), &count);
    const std::span<const SDL_DisplayMode* const> modes(found,
                                                        found == nullptr ? 0 : size_t(count));
    int chosen = ScoreModes(modes, kind, board);
    if (chosen < 0 && kind == ModeKind::SuperResolution) {
        chosen = ScoreModes(modes, ModeKind::Exact, board);
    }
    if (chosen >= 0) {
        SetMode(window, *modes[size_t(chosen)]);
    } else {
        TellNoMode(kind, board);
        SDL_SetWindowFullscreenMode(window, nullptr);
    }
    SDL_free(found);
}

}  // namespace

ArcadeScreen::ArcadeScreen(const ArcadeBoard& firstBoard)
    : board(firstBoard), delay(SDL_GetTicksNS, SDL_DelayPrecise) {}

void ArcadeScreen::ChooseMode(SDL_Window* window, ModeKind newKind, int newDisplaySetting) {
    kind = newKind;
    displaySetting = newDisplaySetting;
    EnterArcadeMode(window, kind, displaySetting, board);
}

bool ArcadeScreen::OnArcade(SDL_Window* window) const {
    return (SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN) != 0 &&
           SDL_GetWindowFullscreenMode(window) != nullptr;
}

void ArcadeScreen::Follow(SDL_Window* window, const ArcadeBoard& shown, uint64_t frame) {
    constexpr int kSteady = 30;
    constexpr uint64_t kStarted = 300;
    steadyPasses = std::exchange(lastRate, shown.rate) == shown.rate ? steadyPasses + 1 : 0;
    if (shown.rate == board.rate) {
        SetBoard(window, shown);
    } else if (steadyPasses >= kSteady && frame >= kStarted) {
        const bool again = SetBoard(window, shown);
        std::fprintf(stderr, "crt: the CRT's mode for %.3f Hz from frame %" PRIu64 "%s\n",
                     shown.rate, frame,
                     again ? ": made again" : " (not on the CRT's mode: none made)");
    }
}

// True when the mode was made again.
bool ArcadeScreen::SetBoard(SDL_Window* window, const ArcadeBoard& newBoard) {
    constexpr double kSameRate = 0.001;
    const bool changed = newBoard.lines != board.lines ||
                         std::abs(newBoard.rate - board.rate) >= kSameRate ||
                         (kind == ModeKind::Exact && newBoard.width != board.width);
    board = newBoard;
    if (!changed || kind == ModeKind::Desktop || !OnArcade(window)) return false;
    std::fprintf(stderr, "full screen: the picture is now %dx%d at %.3f Hz; its mode made again\n",
                 board.width, board.lines, board.rate);
    SDL_SetWindowFullscreen(window, false);
    SDL_SyncWindow(window);
    EnterArcadeMode(window, kind, displaySetting, board);
    SDL_SetWindowFullscreen(window, true);
    SDL_SyncWindow(window);
    Menu();
    return true;
}

bool ArcadeScreen::Paced(SDL_Window* window) {
    if (OnArcade(window)) {
        FollowRefreshes(window);
        return true;
    }
    if (std::exchange(clockRuns, false)) clock.Stop();
    delay.Restart();
    return false;
}

void ArcadeScreen::FollowRefreshes(SDL_Window* window) {
    screenRate = RateOf(*SDL_GetWindowFullscreenMode(window));
    int width = 0, height = 0;
    SDL_GetWindowSizeInPixels(window, &width, &height);
    const SDL_DisplayID display = SDL_GetDisplayForWindow(window);
    const bool same = width == clockWidth && height == clockHeight && display == clockDisplay;
    if (clockRuns && same) return;
    clockWidth = width;
    clockHeight = height;
    clockDisplay = display;
    clockRuns = true;
    clock.Start(window);
}

void ArcadeScreen::Shown() {
    delay.Shown(clock.Last(), screenRate > 0 ? screenRate : board.rate, board.rate);
}

void ArcadeScreen::BoardPace(bool logged) {
    constexpr int kFramesBetween = 600;
    const uint64_t now = SDL_GetTicksNS();
    if (!logged) {
        paceStart = 0;
    } else if (paceStart == 0) {
        paceStart = now;
        paceCount = 0;
    } else if (++paceCount == kFramesBetween) {
        std::fprintf(stderr, "board's pace: %.3f frames a second (the board's: %.3f)\n",
                     kFramesBetween * 1e9 / static_cast<double>(now - paceStart), board.rate);
        paceStart = now;
        paceCount = 0;
    }
}

void ArcadeScreen::Menu() {
    delay.Restart();
    paceStart = 0;
}

}  // namespace ostrel::sdl
