#include "runtime/video/vdp1_line.h"

#include <algorithm>
#include <cstdlib>

#include "runtime/bytes.h"
#include "runtime/video/error13.h"
#include "runtime/video/gouraud.h"
#include "runtime/video/stretch_walk.h"

namespace trevask::video {

namespace {

// The error terms of a line up to this long never wrap, so it keeps to its own rectangle.
constexpr int32_t kLongestPlainLine = 1364;

// Decides at which points of a line the minor axis moves as well.
struct DiagonalSteps {
    DiagonalSteps(int32_t longer, int32_t shorter, bool extraPixels, bool backwards)
        : error(longer + 2 * shorter + !extraPixels),
          growth(2 * shorter),
          span(2 * longer),
          threshold(extraPixels ? -1 : backwards) {}

    // All ones for a diagonal step, else 0.
    uint32_t Next() {
        error -= growth;
        const uint32_t diagonal = error <= threshold ? ~0u : 0;
        error.AddMasked(span, diagonal);
        return diagonal;
    }

    // Takes so many steps and returns how many of them were diagonal.
    int32_t Skip(int32_t count, bool wraps) {
        int32_t diagonals = 0;
        if (wraps) {
            for (; count > 0; --count) diagonals += Next() & 1;
            return diagonals;
        }
        const int32_t left = error.Value() - count * growth.Value() - threshold.Value();
        if (left <= 0) diagonals = -left / span.Value() + 1;
        error = Error13(left + threshold.Value() + diagonals * span.Value());
        return diagonals;
    }

    Error13 error, growth, span, threshold;
};

}  // namespace

// A line on its way to the frame buffer. `at` is one step before the first point to draw.
struct Line {
    int32_t length;   // Points less one.
    int32_t skipped;  // Points at its start that lie far outside the window.
    int32_t points;   // The rest, less those at its end.
    bool inside;
    CoordS32 at;
    CoordS32 major, minor;  // The step at every point, and the one that a diagonal step adds.
    CoordS32 extra;         // From a point reached diagonally to its extra pixel; 0, 0 = none.
    DiagonalSteps steps{0, 0, false, false};
    const Texel* row;
    StretchWalk texel;
    GouraudWalk shade;
};

namespace {

// The kinds of pixel: each writes at a byte offset of the frame buffer, which wraps. One that reads
// what stands there must not be written twice.

constexpr uint32_t kByteMask = kFramebufferSize - 1;
constexpr uint32_t kWordMask = kFramebufferSize - 2;

constexpr Color555 Halved(Color555 color) { return color >> 1 & 0x3DEF; }

struct ReplacePixel {
    static constexpr bool kReadsBack = false;
    static void Write(uint8_t* frameBuffer, uint32_t at, Color555 color) {
        Store16(frameBuffer + (at & kWordMask), color);
    }
};

struct ShadowPixel {
    static constexpr bool kReadsBack = true;
    static void Write(uint8_t* frameBuffer, uint32_t at, Color555) {
        const Color555 below = Load16(frameBuffer + (at & kWordMask));
        if (below & 0x8000) ReplacePixel::Write(frameBuffer, at, Halved(below) | 0x8000);
    }
};

struct HalfLuminancePixel {
    static constexpr bool kReadsBack = false;
    static void Write(uint8_t* frameBuffer, uint32_t at, Color555 color) {
        ReplacePixel::Write(frameBuffer, at, Halved(color) | (color & 0x8000));
    }
};

struct HalfTransparentPixel {
    static constexpr bool kReadsBack = true;
    static void Write(uint8_t* frameBuffer, uint32_t at, Color555 color) {
        const Color555 below = Load16(frameBuffer + (at & kWordMask));
        if (below & 0x8000) color = ((below & color) + Halved(below ^ color)) | 0x8000;
        ReplacePixel::Write(frameBuffer, at, color);
    }
};

struct MsbPixel {
    static constexpr bool kReadsBack = false;
    static void Write(uint8_t* frameBuffer, uint32_t at, Color555) {
        frameBuffer[at & kWordMask] |= 0x80;
    }
};

struct BytePixel {
    static constexpr bool kReadsBack = false;
    static void Write(uint8_t* frameBuffer, uint32_t at, Color555 color) {
        frameBuffer[at & kByteMask] = static_cast<uint8_t>(color);
    }
};

// For a line that lies wholly inside a plain window.
template <class Pixel, bool shaded>
bool PaintInside(const Canvas& canvas, const Line& line) {
    const auto offset = [&](CoordS32 step) -> uint32_t {
        return step.x * canvas.pixelBytes + step.y * canvas.lineBytes;
    };
    const uint32_t major = offset(line.major), minor = offset(line.minor);
    const uint32_t extra = offset(line.extra);
    uint32_t at = offset(line.at);
    DiagonalSteps steps = line.steps;
    StretchWalk walk = line.texel;
    GouraudWalk shade = line.shade;
    for (int32_t left = line.points; left > 0; --left) {
        const uint32_t diagonal = steps.Next();
        at += major + (minor & diagonal);
        const Texel texel = line.row[walk.index];
        walk.Step();
        if (!(texel & kHidden)) {
            const auto plain = static_cast<Color555>(texel);
            const Color555 color = shaded ? shade.Shade(plain) : plain;
            const uint32_t beside = extra & diagonal;
            Pixel::Write(canvas.frameBuffer, at, color);
            if (!Pixel::kReadsBack || beside != 0) {
                Pixel::Write(canvas.frameBuffer, at + beside, color);
            }
        } else if (texel & kPastEnd) {
            break;
        }
        if constexpr (shaded) shade.Step();
    }
    return true;
}

template <class Pixel, bool shaded>
bool PaintTested(const Canvas& canvas, const Line& line) {
    const auto write = [&](CoordS32 point, Color555 color) {
        if (canvas.LeavesOut(point.x, point.y)) return;
        Pixel::Write(canvas.frameBuffer, canvas.Offset(point.x, point.y), color);
    };
    CoordS32 at = line.at;
    DiagonalSteps steps = line.steps;
    StretchWalk walk = line.texel;
    GouraudWalk shade = line.shade;
    const bool extraPixels = line.extra.x != 0 || line.extra.y != 0;
    bool seen = false;
    for (int32_t left = line.points; left > 0; --left) {
        const int32_t diagonal = steps.Next();
        at.x += line.major.x + (line.minor.x & diagonal);
        at.y += line.major.y + (line.minor.y & diagonal);
        const Texel texel = line.row[walk.index];
        walk.Step();
        if ((texel & kPastEnd) && (seen || canvas.goesOnOutside)) return seen;

        const CoordS32 beside = {at.x + line.extra.x, at.y + line.extra.y};
        const bool shown = canvas.Shows(at.x, at.y);
        const bool besideShown = extraPixels && diagonal && canvas.Shows(beside.x, beside.y);
        if (shown || besideShown) {
            seen = true;
        } else if (seen && !canvas.goesOnOutside) {
            return true;
        }
        if (!(texel & kHidden)) {
            const auto plain = static_cast<Color555>(texel);
            const Color555 color = shaded ? shade.Shade(plain) : plain;
            if (shown) write(at, color);
            if (besideShown) write(beside, color);
        }
        if constexpr (shaded) shade.Step();
    }
    return seen;
}

}  // namespace

Canvas::Canvas(const DrawTarget& target, const Command& command)
    : frameBuffer(target.frameBuffer),
      pixelBytes(target.regs.eightBit ? 1 : 2),
      lineBytes(target.regs.fbWidth * pixelBytes),
      first{0, 0},
      last{target.clip.sysClipX, target.clip.sysClipY},
      holeFirst{target.clip.userX0, target.clip.userY0},
      holeLast{target.clip.userX1, target.clip.userY1},
      hole(false),
      goesOnOutside((command.mode & Command::kOutsideUserClip) != 0),
      mesh((command.mode & Command::kMesh) != 0),
      halfLines(target.regs.die),
      oneField(target.regs.die && target.doubleDensity),
      fieldLine(target.regs.dil) {
    if (!(command.mode & Command::kUseUserClip)) return;
    if (goesOnOutside) {
        hole = true;
        return;
    }
    first = holeFirst;
    last = {std::min(last.x, holeLast.x), std::min(last.y, holeLast.y)};
}

bool Canvas::Shows(int32_t x, int32_t y) const {
    if (x < first.x || x > last.x || y < first.y || y > last.y) return false;
    return !hole || x < holeFirst.x || x > holeLast.x || y < holeFirst.y || y > holeLast.y;
}

bool Canvas::LeavesOut(int32_t x, int32_t y) const {
    return (mesh && ((x ^ y) & 1)) || (oneField && (y & 1) != fieldLine);
}

uint32_t Canvas::Offset(int32_t x, int32_t y) const {
    return x * pixelBytes + (y >> halfLines) * lineBytes;
}

LinePainter::LinePainter(const DrawTarget& target, const Command& command)
    : clip(target.clip),
      canvas(target, command),
      shaded((command.mode & Command::kGouraud) != 0),
      fastShrink((command.mode & Command::kFastShrink) != 0),
      oddTexels(target.regs.eos),
      flipped(command.FlippedX()),
      flatColor(command.color),
      texture(target.vdp1Memory, command) {
    if (command.mode & Command::kMsbOn) {
        Choose<MsbPixel>(false);
    } else if (target.regs.eightBit) {
        Choose<BytePixel>(false);
    } else {
        switch (command.mode & 3) {
            case 0: Choose<ReplacePixel>(shaded); break;
            case 1: Choose<ShadowPixel>(false); break;
            case 2: Choose<HalfLuminancePixel>(shaded); break;
            case 3: Choose<HalfTransparentPixel>(shaded); break;
        }
    }
}

template <class Pixel>
void LinePainter::Choose(bool shade) {
    shaded = shade;
    paintTested = shade ? PaintTested<Pixel, true> : PaintTested<Pixel, false>;
    paintInside = shade ? PaintInside<Pixel, true> : PaintInside<Pixel, false>;
    if (canvas.mesh || canvas.halfLines || canvas.goesOnOutside) paintInside = paintTested;
}

// Lays the line out; false when it can't meet the window.
bool LinePainter::Place(Line& line, CoordS32 from, CoordS32 to, bool extraPixels) const {
    const CoordS32 ends[2] = {from, to};
    if (clip.Misses(ends, 2)) return false;
    const int32_t dx = to.x - from.x, dy = to.y - from.y;
    const CoordS32 sign = {dx < 0 ? -1 : 1, dy < 0 ? -1 : 1};
    const bool steep = std::abs(dx) < std::abs(dy);
    const int32_t shorter = steep ? std::abs(dx) : std::abs(dy);
    line.length = steep ? std::abs(dy) : std::abs(dx);
    line.major = steep ? CoordS32{0, sign.y} : CoordS32{sign.x, 0};
    line.minor = steep ? CoordS32{sign.x, 0} : CoordS32{0, sign.y};
    line.extra = {0, 0};
    if (extraPixels) line.extra = sign.x != sign.y ? CoordS32{-sign.x, 0} : CoordS32{0, -sign.y};
    const bool backwards = (steep ? dy : dx) < 0;
    line.steps = DiagonalSteps(line.length, shorter, extraPixels, backwards);

    const bool wraps = line.length > kLongestPlainLine;
    line.inside = !wraps && canvas.Shows(from.x, from.y) && canvas.Shows(to.x, to.y);
    line.skipped = 0;
    line.points = line.length + 1;
    line.at = {from.x - line.major.x, from.y - line.major.y};
    if (line.inside) return true;

    // Only the points that can be seen are stepped through. An extra pixel may lie one beside.
    constexpr int32_t kMargin = 2;
    const int32_t start = steep ? from.y : from.x;
    const int32_t low = (steep ? canvas.first.y : canvas.first.x) - kMargin;
    const int32_t high = (steep ? canvas.last.y : canvas.last.x) + kMargin;
    const int32_t lastPoint = std::min(line.length, backwards ? start - low : high - start);
    line.skipped = std::max(0, backwards ? start - high : low - start);
    line.points = lastPoint - line.skipped + 1;
    if (line.points <= 0) return false;
    const int32_t diagonals = line.steps.Skip(line.skipped, wraps);
    line.at.x += line.skipped * line.major.x + diagonals * line.minor.x;
    line.at.y += line.skipped * line.major.y + diagonals * line.minor.y;
    return true;
}

bool LinePainter::Paint(Line& line, Color555 fromShade, Color555 toShade) const {
    if (shaded) {
        line.shade = GouraudWalk(fromShade, toShade, line.length + 1);
        if (line.skipped != 0) line.shade.Skip(line.skipped);
    }
    return (line.inside ? paintInside : paintTested)(canvas, line);
}

bool LinePainter::DrawLine(CoordS32 from, CoordS32 to, Color555 fromShade, Color555 toShade,
                           bool extraPixels) {
    Line line;
    if (!Place(line, from, to, extraPixels)) return false;
    line.row = &flatColor;
    return Paint(line, fromShade, toShade);
}

bool LinePainter::DrawTexturedLine(CoordS32 from, CoordS32 to, int32_t row, Color555 fromShade,
                                   Color555 toShade) {
    Line line;
    if (!Place(line, from, to, true)) return false;
    const int32_t lastTexel = texture.Width() - 1;
    const int32_t first = flipped ? lastTexel : 0, last = lastTexel - first;
    if (fastShrink && line.length < lastTexel) {
        // Only every other texel is looked at, and end codes don't end the line.
        line.texel = StretchWalk(first / 2, last / 2, line.length + 1, line.skipped);
        line.texel.index = 2 * line.texel.index + oddTexels;
        line.texel.whole *= 2;
        line.texel.direction *= 2;
        line.row = texture.Row(row, false);
    } else {
        line.texel = StretchWalk(first, last, line.length + 1, line.skipped);
        line.row = texture.Row(row, true);
    }
    return Paint(line, fromShade, toShade);
}

}  // namespace trevask::video
