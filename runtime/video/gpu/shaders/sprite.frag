#version 450
#extension GL_GOOGLE_include_directive : require
// A pixel of one quad of the VDP1, as the word that its frame buffer would hold.

layout(set = 2, binding = 0, std430) readonly buffer Data { uint data[]; };

layout(location = 0) flat in vec4 cornersAB;
layout(location = 1) flat in vec4 cornersCD;
layout(location = 2) flat in vec4 clip;
layout(location = 3) flat in vec4 clipOut;
layout(location = 4) flat in uvec4 words;
layout(location = 5) flat in uvec2 gouraud;
layout(location = 6) flat in uvec2 scaleAndSnapshot;

layout(location = 0) out uint pixel;

#include "guest_memory.glsl"

const uint kUntextured = 1u << 0, kFlipHorizontal = 1u << 1, kFlipVertical = 1u << 2;
const uint kErase = 1u << 3, kOddSelect = 1u << 4;

const uint kHalfLuminance = 2u, kGouraud = 1u << 2, kShowTransparent = 1u << 6;
const uint kNoEndCodes = 1u << 7, kMesh = 1u << 8, kFastShrink = 1u << 12;

const uint kMemoryMask = 0x7FFFFu;
const uint kHidden = 1u << 16;  // Of a texel, beside its colour.

float Cross(vec2 a, vec2 b) { return a.x * b.y - a.y * b.x; }

// How far along A to B, or D to C, the point lies when that line passes through it at `down`.
bool Across(float down, vec2 e, vec2 f, vec2 g, vec2 h, out vec2 place) {
    vec2 along = e + g * down, offset = h - f * down;
    float across = 0.5;
    if (abs(along.x) > abs(along.y)) {
        across = offset.x / along.x;
    } else if (abs(along.y) > 1e-6) {
        across = offset.y / along.y;
    } else if (dot(offset, offset) > 0.5) {
        return false;
    }
    place = vec2(across, down);
    return down >= 0.0 && down <= 1.0 && across >= 0.0 && across <= 1.0;
}

// Where the point lies between the corners: x from A to B, y from A to D. False when it is outside.
bool Locate(vec2 point, out vec2 place) {
    vec2 a = cornersAB.xy, b = cornersAB.zw, c = cornersCD.xy, d = cornersCD.zw;
    vec2 e = b - a, f = d - a, g = a - b + c - d, h = point - a;
    float k2 = Cross(g, f), k1 = Cross(e, f) + Cross(h, g), k0 = Cross(h, e);
    float discriminant = k1 * k1 - 4.0 * k0 * k2;
    if (discriminant < 0.0) return false;
    float root = sqrt(discriminant);
    float q = -0.5 * (k1 < 0.0 ? k1 - root : k1 + root);
    return Across(k0 / q, e, f, g, h, place) || Across(q / k2, e, f, g, h, place);
}

// The texel that the VDP1 takes at a place along a line of `length` pixels. Where two are equally
// near it takes the later one, in the order of the texture when it is flipped as well.
uint StepTexel(float along, float length, float texels, bool flipped) {
    const float kRounding = 1.0 / 4096.0;  // Far less than any step, more than any error.
    float texel = 0.0;
    if (length <= texels) {
        texel = along * texels + (flipped ? -kRounding : kRounding);
    } else if (length > 1.0) {
        float tie = flipped ? 0.0 : 0.5;
        texel = ((along * length - 0.5) * (texels - 1.0) - tie) / (length - 1.0) + 0.5 + kRounding;
    }
    uint found = uint(clamp(texel, 0.0, texels - 1.0));
    return flipped ? uint(texels) - 1u - found : found;
}

uint Texel(uint x, uint y, uint width, uint mode, uint color) {
    uint memory = scaleAndSnapshot.y, address = words.x, index = x + y * width;
    uint colorMode = mode >> 3 & 7u;
    uint dot, result, endCode = 255u;
    bool transparent;
    if (colorMode <= 1u) {
        uint pair = Byte(memory, (address + index / 2u) & kMemoryMask);
        dot = (x & 1u) == 0u ? pair >> 4 : pair & 15u;
        result = colorMode == 0u ? (color & 0xFFF0u) | dot
                                 : Word(memory, (color * 8u + dot * 2u) & kMemoryMask);
        transparent = dot == 0u;
        endCode = 15u;
    } else if (colorMode <= 4u) {
        uint mask = 0xFFu >> (4u - colorMode);
        dot = Byte(memory, (address + index) & kMemoryMask);
        result = (color & ~mask) | (dot & mask);
        transparent = dot == 0u;
    } else {
        dot = result = Word(memory, (address + index * 2u) & kMemoryMask);
        transparent = (dot & 0x8000u) == 0u;
        endCode = 0x7FFFu;
    }
    bool hidden = (transparent && (mode & kShowTransparent) == 0u) ||
                  (dot == endCode && (mode & kNoEndCodes) == 0u);
    return (result & 0xFFFFu) | (hidden ? kHidden : 0u);
}

vec3 Channels(uint color) { return vec3(color & 31u, color >> 5 & 31u, color >> 10 & 31u); }

uint Shade(uint color, vec2 place, vec2 size) {
    vec2 at = clamp((place * size - 0.5) / max(size - 1.0, 1.0), 0.0, 1.0);
    vec3 top = mix(Channels(gouraud.x), Channels(gouraud.x >> 16), at.x);
    vec3 bottom = mix(Channels(gouraud.y >> 16), Channels(gouraud.y), at.x);
    vec3 shade = floor(mix(top, bottom, at.y) + 0.5) - 16.0;
    uvec3 sum = uvec3(clamp(Channels(color) + shade, 0.0, 31.0));
    return (color & 0x8000u) | sum.b << 10 | sum.g << 5 | sum.r;
}

void main() {
    uint width = words.y & 0xFFFFu, height = max(words.y >> 16, 1u);
    uint color = words.z & 0xFFFFu, mode = words.z >> 16;
    uint flags = words.w & 0xFFFFu;
    vec2 point = gl_FragCoord.xy / float(scaleAndSnapshot.x);
    if (any(lessThan(point, clip.xy)) || any(greaterThanEqual(point, clip.zw))) discard;
    if (all(greaterThanEqual(point, clipOut.xy)) && all(lessThan(point, clipOut.zw))) discard;
    pixel = color;
    if ((flags & kErase) != 0u) return;

    vec2 place;
    if (!Locate(point, place)) discard;
    uvec2 whole = uvec2(point);
    if ((mode & kMesh) != 0u && ((whole.x ^ whole.y) & 1u) != 0u) discard;

    vec2 left = cornersAB.xy + (cornersCD.zw - cornersAB.xy) * place.y;
    vec2 right = cornersAB.zw + (cornersCD.xy - cornersAB.zw) * place.y;
    vec2 span = abs(right - left);
    vec2 size = vec2(max(max(span.x, span.y), 1.0), max(float(words.w >> 16), 1.0));
    if ((flags & kUntextured) == 0u) {
        uvec2 texel = uvec2(0);
        if (width != 0u) {
            bool halved = (mode & kFastShrink) != 0u && size.x < float(width);
            uint columns = halved ? width / 2u : width;
            texel.x = StepTexel(place.x, size.x, float(columns), (flags & kFlipHorizontal) != 0u);
            texel.y = StepTexel(place.y, size.y, float(height), (flags & kFlipVertical) != 0u);
            if (halved) texel.x = texel.x * 2u + ((flags & kOddSelect) != 0u ? 1u : 0u);
        }
        uint found = Texel(texel.x, texel.y, max(width, 1u), mode, color);
        if ((found & kHidden) != 0u) discard;
        pixel = found;
    }
    if ((mode & kGouraud) != 0u) pixel = Shade(pixel, place, size);
    if ((mode & 3u) == kHalfLuminance) pixel = (pixel & 0x8000u) | (pixel >> 1 & 0x3DEFu);
}
