#include "sparks.h"

#include "demo/sprites.h"
#include "view.h"

enum { SPARKS = 48 };

static struct Spark {
    struct Point at, speed;
    i16 left, life;
    u8 color[3], size;
} sparks[SPARKS];
static u32 next, chance = 1;

// From -`most` to `most`.
static i32 AnyOf(i32 most) {
    chance = chance * 1664525 + 1013904223;
    return (i32)(chance >> 16) * most / 32768 - most;
}

static void Add(const struct Point* at, int count, i32 speed, i32 up, int life, const u8* color,
                int size) {
    while (count--) {
        struct Spark* const spark = &sparks[next++ % SPARKS];
        *spark = (struct Spark){*at,
                                {AnyOf(speed), AnyOf(speed) + up, AnyOf(speed)},
                                (i16)life,
                                (i16)life,
                                {color[0], color[1], color[2]},
                                (u8)size};
    }
}

void ClearSparks(void) {
    for (int i = 0; i < SPARKS; ++i) sparks[i].left = 0;
    next = 0;
    chance = 1;
}

void AddSpark(const struct Point* at, int strength) {
    static const u8 kColors[3][3] = {{12, 20, 31}, {31, 28, 10}, {31, 18, 4}};
    Add(at, 6 + strength * 5, 2400 + 1200 * strength, 450, 12 + 5 * strength, kColors[strength],
        3 + strength);
}

void AddDust(const struct Point* at) {
    static const u8 kColor[3] = {22, 20, 17};
    Add(at, 10, 2700, 750, 20, kColor, 4);
}

void AddShards(const struct Point* at) {
    static const u8 kColor[3] = {24, 28, 31};
    Add(at, 14, 3900, 2200, 40, kColor, 6);
}

void MoveSparks(void) {
    enum { GRAVITY = 195 };
    for (struct Spark* spark = sparks; spark < sparks + SPARKS; ++spark) {
        if (spark->left == 0) continue;
        --spark->left;
        spark->at.x += spark->speed.x;
        spark->at.y += spark->speed.y;
        spark->at.z += spark->speed.z;
        spark->speed.y -= GRAVITY;
        if (spark->at.y < 0) spark->at.y = 0;
    }
}

// A small diamond, which shrinks.
void DrawSparks(void) {
    for (const struct Spark* spark = sparks; spark < sparks + SPARKS; ++spark) {
        struct OnScreen at;
        if (spark->left == 0 || !Project(&spark->at, &at)) continue;
        const short size = (short)(1 + spark->size * spark->left / spark->life), x = (short)at.x,
                    y = (short)at.y;
        const struct Shape shape = {
            .kind = POLYGON,
            .color = Rgb(spark->color[0], spark->color[1], spark->color[2]),
            .corners = {{x, y - size}, {x + size, y}, {x, y + size}, {x - size, y}},
        };
        AddShape(&shape);
    }
}
