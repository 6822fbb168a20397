#include "port/window/screen/screen_modes.h"

#include <SDL3/SDL_stdinc.h>
#include <cmath>
#include <vector>

namespace ostrel::sdl {
namespace {

constexpr int kUsualLines = 240;

struct ModeSize {
    int columns, lines;
};

// In the screen's own dots.
ModeSize SizeOf(const SDL_DisplayMode& mode) {
    const float density = mode.pixel_density > 0 ? mode.pixel_density : 1;
    return {static_cast<int>(std::round(static_cast<float>(mode.w) * density)),
            static_cast<int>(std::round(static_cast<float>(mode.h) * density))};
}

float Distance(const SDL_DisplayMode& mode, const ArcadeBoard& board) {
    return std::abs(mode.refresh_rate - static_cast<float>(board.rate));
}

bool Suits(const SDL_DisplayMode& mode, ModeKind kind, const ArcadeBoard& board) {
    constexpr float kFarthest = 5;
    if (Distance(mode, board) > kFarthest) return false;
    const ModeSize size = SizeOf(mode);
    if (kind == ModeKind::Exact) return size.lines == board.lines && size.columns == board.width;
    const bool highEnough =
        size.lines == board.lines || (board.lines < kUsualLines && size.lines == kUsualLines);
    return highEnough && size.columns >= kSuperColumns;
}

// The picture's own lines count most, then its rate, then the finer columns.
bool Better(const SDL_DisplayMode& mode, const SDL_DisplayMode& chosen, const ArcadeBoard& board) {
    constexpr float kSameRate = 0.01f;
    const bool exact = SizeOf(mode).lines == board.lines;
    if (exact != (SizeOf(chosen).lines == board.lines)) return exact;
    const float nearer = Distance(chosen, board) - Distance(mode, board);
    if (std::abs(nearer) > kSameRate) return nearer > 0;
    return mode.w > chosen.w;
}

}  // namespace

SDL_DisplayID ChooseDisplay(int setting, std::span<const DisplayLines> displays,
                            SDL_DisplayID mainDisplay) {
    constexpr int kMostLines = 576;  // Of a television.
    const DisplayLines* chosen = nullptr;
    int others = 0;
    for (const DisplayLines& each : displays) {
        if (setting >= 0) {
            if (each.display != mainDisplay && ++others == setting) return each.display;
        } else if (each.lines >= 1 && each.lines <= kMostLines &&
                   (chosen == nullptr || each.lines < chosen->lines)) {
            chosen = &each;
        }
    }
    return chosen != nullptr ? chosen->display : mainDisplay;
}

SDL_DisplayID ChooseDisplay(int setting) {
    std::vector<DisplayLines> displays;
    int count = 0;
    SDL_DisplayID* const found = SDL_GetDisplays(&count);
    for (int i = 0; found != nullptr && i < count; ++i) {
        const SDL_DisplayMode* const desktop = SDL_GetDesktopDisplayMode(found[i]);
        displays.push_back({found[i], desktop == nullptr ? 0 : SizeOf(*desktop).lines});
    }
    SDL_free(found);
    return ChooseDisplay(setting, displays, SDL_GetPrimaryDisplay());
}

int ScoreModes(std::span<const SDL_DisplayMode* const> modes, ModeKind kind,
               const ArcadeBoard& board) {
    int chosen = -1;
    for (size_t i = 0; i < modes.size(); ++i) {
        if (!Suits(*modes[i], kind, board)) continue;
        if (chosen < 0 || Better(*modes[i], *modes[static_cast<size_t>(chosen)], board)) {
            chosen = static_cast<int>(i);
        }
    }
    return chosen;
}

}  // namespace ostrel::sdl
