// Every kind of shape: sprites as they are and flipped, scaled from their points, distorted;
// polygons, polylines and lines.
#include "layers.h"
#include "letters.h"
#include "scenes.h"
#include "sine.h"
#include "sprites.h"

// Shows one picture of 32 by 32 dots as normal, scaled and distorted sprites, then shapes that
// need no picture. Prepare must run first, since AddSprite takes what it leaves in `picture`. What
// the corners mean depends on the kind: one place, a place and a size, two opposite corners, or
// all four. Surround works out the corners of the sprites, the polygon and the polyline that turn.
enum { SIZE = 32, STEP = 40 };

static u16 picture;

// Red to the right and green down, so that each way of turning it looks different.
static u32 PictureDot(int x, int y) {
    if (x == 0 || y == 0 || x == SIZE - 1 || y == SIZE - 1) return Rgb(31, 31, 31);
    return LargeLetterHas('K', x, y) ? Rgb(4, 4, 8) : Rgb(x, y, 12);
}

static void Prepare(void) {
    static const u8 kTop[3] = {2, 6, 8}, kBottom[3] = {6, 14, 18};
    MakeSky(kTop, kBottom, 0, HEIGHT);
    picture = MakePicture(FREE_SPRITE_RAM, 16, SIZE, SIZE, PictureDot);
}

// `kind` also carries the flips and the point to scale from. All eight numbers are copied whatever
// the kind is; callers leave those it doesn't need at zero.
static void AddSprite(int kind, int mode, const short corners[4][2]) {
    struct Shape sprite = {
        .kind = (u16)kind,
        .mode = (u16)(RGB_DOTS | mode),
        .picture = picture,
        .width = SIZE,
        .height = SIZE,
    };
    for (int i = 0; i < 8; ++i) sprite.corners[i / 2][i & 1] = corners[i / 2][i & 1];
    AddShape(&sprite);
}

static void DrawFlips(void) {
    // The two bits of `flip` give no flip, each one alone, and both.
    for (int flip = 0; flip < 4; ++flip) {
        const short corners[4][2] = {{(short)(8 + flip * STEP), 8}};
        AddSprite(NORMAL_SPRITE | flip << 4, 0, corners);
    }
}

// The second corner is the size that it grows to from the first.
static void DrawScaled(int time) {
    // Sine swings by 16384 each way, so the width runs from 24 to 56.
    const short wide = (short)(40 + Sine(time * 8) / 1024), high = 24;
    const short topLeft[4][2] = {{8, 52}, {wide, high}};
    const short center[4][2] = {{100, 64}, {wide, high}};
    const short bottomRight[4][2] = {{190, 76}, {wide, high}};
    // With no point to scale from, the first and third corners are opposite ends, and the second
    // isn't used.
    const short between[4][2] = {{200, 8}, {0, 0}, {304, 76}};
    const short tiny[4][2] = {{176, 8}, {0, 0}, {186, 18}};
    AddSprite(SCALED_SPRITE | FROM_TOP_LEFT, 0, topLeft);
    AddSprite(SCALED_SPRITE | FROM_CENTER, 0, center);
    AddSprite(SCALED_SPRITE | FROM_BOTTOM_RIGHT, 0, bottomRight);
    AddSprite(SCALED_SPRITE | FLIP_X, 0, between);
    AddSprite(SCALED_SPRITE, FAST_SHRINK, tiny);
}

// Corners around a middle, at the distances that the shape gives them.
static void Surround(short corners[4][2], int x, int y, int angle, const u8 distances[4]) {
    for (int corner = 0; corner < 4; ++corner) {
        // A turn has 1024 steps, so the corners are quarter turns apart. Angle 0 around (50, 130)
        // at distance 36 gives (86, 130), (50, 166), (14, 130) and (50, 94).
        const int at = angle + corner * 256;
        corners[corner][0] = (short)(x + Cosine(at) * distances[corner] / 16384);
        corners[corner][1] = (short)(y + Sine(at) * distances[corner] / 16384);
    }
}

static void DrawTurned(int time) {
    static const u8 kSquare[4] = {36, 36, 36, 36}, kBent[4] = {44, 20, 40, 30};
    short corners[4][2];
    Surround(corners, 50, 130, 600 + time * 4, kSquare);
    AddSprite(DISTORTED_SPRITE, 0, corners);
    // The angle is negative once time passes 175, so Sine and Cosine have to accept that.
    Surround(corners, 130, 130, 700 - time * 4, kBent);
    AddSprite(DISTORTED_SPRITE | FLIP_Y, 0, corners);
}

static void DrawOutlines(int time) {
    static const u8 kShape[4] = {40, 28, 40, 28};
    struct Shape shape = {
        .kind = POLYGON,
        .mode = SHADED,
        .color = PLAIN_GRAY,
        .shades = {Rgb(31, 4, 4), Rgb(31, 31, 4), Rgb(4, 31, 8), Rgb(4, 8, 31)},
    };
    Surround(shape.corners, 212, 130, 40 + time * 2, kShape);
    AddShape(&shape);
    shape.kind = POLYLINE;
    Surround(shape.corners, 274, 130, 80 - time * 2, kShape);
    AddShape(&shape);
    // A line needs two corners; the others still hold the polyline's.
    shape.kind = LINE;
    for (int line = 0; line < 24; ++line) {
        // At time 0 these run from 512 to 995, the half turn that points up, as y grows downwards.
        const int angle = line * 21 + 512 + time;
        shape.corners[0][0] = WIDTH / 2;
        shape.corners[0][1] = HEIGHT - 18;
        shape.corners[1][0] = (short)(WIDTH / 2 + Cosine(angle) / 128);
        shape.corners[1][1] = (short)(HEIGHT - 18 + Sine(angle) / 512);
        AddShape(&shape);
    }
}

static void Draw(int time) {
    DrawFlips();
    DrawScaled(time);
    DrawTurned(time);
    DrawOutlines(time);
}

const struct Scene kShapes = {"SHAPES", Prepare, Draw};
