#version 450
#extension GL_GOOGLE_include_directive : require
// A quad at the machine's own size: the lines that the VDP1 makes it of, point by point.

#include "sprite_pixel.glsl"

// A line has a point for each pixel of its longer axis. Its steps on the shorter one are spread
// evenly over them; one that is due between two points is taken at the earlier or at the later.
struct Line {
    ivec2 start, direction;
    int run, rise;  // What it covers on its longer and its shorter axis.
    bool steep;     // The longer axis is the vertical one.
    bool early;
};

// A filled line leaves no gap to its neighbours in a quad.
Line LineBetween(ivec2 from, ivec2 to, bool filled) {
    ivec2 way = to - from, size = abs(way);
    ivec2 direction = 1 - 2 * ivec2(lessThan(way, ivec2(0)));
    bool steep = size.x < size.y;
    bool backwards = (steep ? direction.y : direction.x) < 0;
    return Line(from, direction, max(size.x, size.y), min(size.x, size.y), steep,
                backwards && !filled);
}

// Dividing whole numbers would take several times as long. This is exact up to some 900 points.
int StepsTaken(int steps, int points, int at, bool early) {
    float taken = (float(steps * at) + (early ? 0.25 : -0.25)) / float(max(points, 1));
    return int(taken + 0.5);
}
int StepsTaken(Line line, int at) { return StepsTaken(line.rise, line.run, at, line.early); }

ivec2 Point(Line line, int at) {
    ivec2 way = ivec2(at, StepsTaken(line, at));
    return line.start + line.direction * (line.steep ? way.yx : way);
}

// The point that covers the pixel which lies `way` along and beside the line's start; -1 = none.
// A filled line has an extra pixel in each corner that it would cut, on the left of its way.
int PointCovering(Line line, ivec2 way, bool filled) {
    if (way.x < 0 || way.x > line.run) return -1;
    if (way.y == StepsTaken(line, way.x)) return way.x;
    bool ahead = (line.direction.x == line.direction.y) == line.steep;
    int other = way.x + (ahead ? 1 : -1);
    bool extra = filled && other >= 0 && other <= line.run && way.y == StepsTaken(line, other);
    return extra ? max(way.x, other) : -1;
}

// How many lines before this one the nearest lies that can cover the pixel: the ends of neighbours
// are no more than a pixel apart on either axis.
int LinesBack(Line line, ivec2 way) {
    ivec2 beyond = max(-way, way - ivec2(line.run, line.rise));
    float beside = abs(float(way.x * line.rise - way.y * line.run));
    int pixels = int(beside / float(max(line.run + line.rise, 1)));
    return max(max(beyond.x, beyond.y), max(pixels, 1));
}

// The sides from A to D and from B to C, between the pixels that lie within the quad's corners.
void FindSides(uint flags, out Line left, out Line right) {
    bool halved = (flags & (kOneField | kSharedLines)) != 0u;
    vec4 lines = halved ? vec4(1.0, 2.0, 1.0, 2.0) : vec4(1.0);
    vec4 ab = cornersAB * lines, cd = cornersCD * lines;
    if ((flags & kLine) != 0u) {
        vec2 across = cd.zw - ab.xy, along = vec2(across.y, -across.x);
        ab = floor(ab + vec4(across + along, across - along) / 2.0);
        cd = ab.zwxy;
    } else {
        vec4 center = (ab + ab.zwxy + cd + cd.zwxy) / 4.0;
        ab -= vec4(greaterThan(ab, center));
        cd -= vec4(greaterThan(cd, center));
    }
    if ((flags & kSharedLines) != 0u) {
        ab = floor(ab / lines);
        cd = floor(cd / lines);
    }
    left = LineBetween(ivec2(ab.xy), ivec2(cd.zw), false);
    right = LineBetween(ivec2(ab.zw), ivec2(cd.xy), false);
}

// Shades are spread over a line as texels are.
ivec3 ShadeAt(ivec3 from, ivec3 to, int run, int at) {
    float points = float(run + 1), along = (float(at) + 0.5) / points;
    ivec3 shade = min(from, to);
    for (int n = 0; n < 3; ++n) {
        float shades = float(abs(to[n] - from[n]) + 1);
        shade[n] += int(StepTexel(along, points, shades, to[n] < from[n]));
    }
    return shade;
}

// The last line that covers the pixel shows, or where it is transparent the one before.
bool DrawShape(vec2 point, ivec2 place, out ivec3 shade) {
    uint flags = words.w & 0xFFFFu;
    bool single = (flags & kLine) != 0u;
    int last = int(words.w >> 16) - 1;
    Line left, right;
    FindSides(flags, left, right);
    for (int n = last - int(stepsLeftOut); n >= 0;) {
        int leftAt = StepsTaken(left.run, last, n, left.early);
        int rightAt = StepsTaken(right.run, last, n, right.early);
        Line line = LineBetween(Point(left, leftAt), Point(right, rightAt), !single);
        ivec2 way = (place - line.start) * line.direction;
        if (line.steep) way = way.yx;
        int at = PointCovering(line, way, !single);
        vec2 size = vec2(line.run, last) + 1.0;
        if (at >= 0 && DrawDot((vec2(at, n) + 0.5) / size, size)) {
            ivec3 a = Channels(gouraud.x), b = Channels(gouraud.x >> 16);
            ivec3 c = Channels(gouraud.y), d = Channels(gouraud.y >> 16);
            ivec3 from = ShadeAt(a, d, left.run, leftAt), to = ShadeAt(b, c, right.run, rightAt);
            shade = ShadeAt(from, to, line.run, at);
            return true;
        }
        n -= LinesBack(line, way);
    }
    return false;
}

void main() {
    uint flags = words.w & 0xFFFFu;
    vec2 point = gl_FragCoord.xy;
    ivec2 place = ivec2(point);
    if ((flags & kOneField) != 0u) {
        place.y = place.y * 2 + ((flags & kOddField) != 0u ? 1 : 0);
        point.y = (float(place.y) + 0.5) / 2.0;
    }
    DrawPixel(point, place);
}
