#include "figures.h"

#include "body.h"
#include "calls.h"
#include "demo/sprites.h"
#include "people.h"
#include "view.h"

// Colours are tables of 16: one for each cloth of each fighter, his head, and those that all share.
enum {
    TABLES = FREE_SPRITE_RAM,
    TABLE = 32,
    HEAD_TABLE = CLOTHS,
    TABLES_EACH = CLOTHS + 1,
    OUTLINE_TABLE = 2 * TABLES_EACH,
    WHITE_TABLE,
    PICTURES = TABLES + 0x400,
    BALL_SIZE = 32,
    TUBE_WIDTH = 8,
    TUBE_HEIGHT = 16,
    NO_CLOTH = -1,
};

static u16 ball_picture, tube_picture, head_picture;

static volatile u16* TableAt(int table) {
    return (volatile u16*)((u32)VDP1_RAM + TABLES + (u32)table * TABLE);
}

// From 1, the darkest, to 15, as if lit from above and a little from the left.
static u32 BallDot(int x, int y) {
    const int dx = 2 * x - BALL_SIZE + 1, dy = 2 * y - BALL_SIZE + 1, square = dx * dx + dy * dy;
    if (square > BALL_SIZE * BALL_SIZE) return 0;
    const int lx = dx + 8, ly = dy + 13, light = 15 - (lx * lx + ly * ly) / 130;
    return light < 1 ? 1 : (u32)light;
}

static u32 TubeDot(int x, int y) {
    (void)x;
    const int from = y - 5, light = 14 - from * from / 7;
    return light < 2 ? 2 : (u32)light;
}

enum HeadColor {
    SKIN_DARK = 1,
    SKIN_LIGHT = 6,
    HAIR_DARK,
    HAIR_LIGHT = 10,
    BAND,
    BAND_LIGHT,
    EYE_WHITE,
    EYE,
    LIPS
};

// A face that looks to the right.
static u32 HeadDot(int x, int y) {
    const u32 light = BallDot(x, y);
    if (!light) return 0;
    const int hairLine = 9 + (x < 12 ? (12 - x) : 0) / 2;
    if (y == 10 || y == 11 || y == 12) return light > 8 ? BAND_LIGHT : BAND;
    if (y < hairLine || x < 11 - (y > 20 ? (y - 20) / 2 : 0)) return HAIR_DARK + light / 5;
    if (y >= 15 && y <= 18 && (x == 19 || x == 27)) return EYE;
    if (y >= 15 && y <= 18 && (x == 18 || x == 20 || x == 26 || x == 28)) return EYE_WHITE;
    if (y == 24 && x >= 21 && x <= 26) return LIPS;
    return SKIN_DARK + light / 3;
}

void StartFigures(void) {
    ball_picture = MakePicture(PICTURES, 4, BALL_SIZE, BALL_SIZE, BallDot);
    head_picture = MakePicture(PICTURES + 0x200, 4, BALL_SIZE, BALL_SIZE, HeadDot);
    tube_picture = MakePicture(PICTURES + 0x400, 4, TUBE_WIDTH, TUBE_HEIGHT, TubeDot);
    for (int i = 1; i < 16; ++i) {
        TableAt(OUTLINE_TABLE)[i] = Rgb(2, 1, 4);
        TableAt(WHITE_TABLE)[i] = Rgb(31, 31, (u32)(20 + i / 2));
    }
}

static u16 Shade(const u8* color, int light) {
    u32 parts[3];
    for (int i = 0; i < 3; ++i) {
        const int part = color[i] * (light + 5) / 16 + (light > 12 ? (light - 12) * 2 : 0);
        parts[i] = (u32)(part > 31 ? 31 : part);
    }
    return Rgb(parts[0], parts[1], parts[2]);
}

static void DyeHead(volatile u16* table, const struct Person* person) {
    for (int i = 0; i < 6; ++i) table[SKIN_DARK + i] = Shade(person->colors[SKIN], 4 + i * 2);
    for (int i = 0; i < 4; ++i) table[HAIR_DARK + i] = Shade(person->colors[HAIR], 3 + i * 4);
    table[BAND] = Shade(person->colors[SHIRT], 7);
    table[BAND_LIGHT] = Shade(person->colors[SHIRT], 13);
    table[EYE_WHITE] = Rgb(31, 31, 31);
    table[EYE] = Rgb(2, 2, 5);
    table[LIPS] = Rgb(20, 6, 6);
}

void DyeClothes(int player) {
    const struct Person* const person = PersonOf(player);
    for (int cloth = 0; cloth < CLOTHS; ++cloth) {
        for (int light = 1; light < 16; ++light) {
            TableAt(player * TABLES_EACH + cloth)[light] = Shade(person->colors[cloth], light);
        }
    }
    DyeHead(TableAt(player * TABLES_EACH + HEAD_TABLE), person);
}

struct Figure {
    struct OnScreen balls[BALLS];
    i32 radii[BALLS];
    const union Fighter* fighter;
    int player;
};

// Dots are as wide as 1.22 lines are high.
static i32 Across(i32 lines) { return lines * 39 / 32; }

static u16 ColorOf(const struct Figure* figure, int cloth) {
    int table = figure->player * TABLES_EACH + cloth;
    if (cloth == NO_CLOTH) table = OUTLINE_TABLE;
    if (cloth != NO_CLOTH && figure->fighter->flash > 4) table = WHITE_TABLE;
    return (u16)((TABLES + table * TABLE) / 8);
}

static void AddDisc(const struct OnScreen* at, i32 radius, u16 picture, u16 color, u16 kind,
                    u16 mode) {
    const struct Shape ball = {
        .kind = SCALED_SPRITE | FROM_CENTER | kind,
        .mode = TABLE_OF_16 | NO_END_CODES | mode,
        .color = color,
        .picture = picture,
        .width = BALL_SIZE,
        .height = BALL_SIZE,
        .corners = {{(short)at->x, (short)at->y}, {(short)Across(2 * radius), (short)(2 * radius)}},
    };
    AddShape(&ball);
}

static void DrawBall(const struct Figure* figure, int ball, int cloth) {
    const int wider = cloth == NO_CLOTH;
    AddDisc(&figure->balls[ball], figure->radii[ball] + wider, ball_picture, ColorOf(figure, cloth),
            0, 0);
}

// What lies between two balls. Its upper side is the light one.
static void DrawTube(const struct Figure* figure, int from, int to, int cloth) {
    const int turned = figure->balls[from].x > figure->balls[to].x, left = turned ? to : from,
              right = turned ? from : to;
    const struct OnScreen *const a = &figure->balls[left], *const b = &figure->balls[right];
    const int dx = (b->x - a->x) * 27 / 32, dy = b->y - a->y;
    const int length = SquareRoot((u32)(dx * dx + dy * dy) << 8);
    if (length < 16) return;
    const int wider = cloth == NO_CLOTH;
    const int ra = figure->radii[left] + wider, rb = figure->radii[right] + wider;
    const struct Shape tube = {
        .kind = DISTORTED_SPRITE,
        .mode = TABLE_OF_16 | NO_END_CODES,
        .color = ColorOf(figure, cloth),
        .picture = tube_picture,
        .width = TUBE_WIDTH,
        .height = TUBE_HEIGHT,
        .corners =
            {{(short)(a->x + Across(dy * ra * 16 / length)), (short)(a->y - dx * ra * 16 / length)},
             {(short)(b->x + Across(dy * rb * 16 / length)), (short)(b->y - dx * rb * 16 / length)},
             {(short)(b->x - Across(dy * rb * 16 / length)), (short)(b->y + dx * rb * 16 / length)},
             {(short)(a->x - Across(dy * ra * 16 / length)),
              (short)(a->y + dx * ra * 16 / length)}},
    };
    AddShape(&tube);
}

// Parts are drawn in outline first, so that each stands out from what lies behind it.
struct Part {
    u8 from, to;  // The same for a ball.
    i8 cloth;
};

static void DrawParts(const struct Figure* figure, const struct Part* parts, int count) {
    for (int pass = 0; pass < 2; ++pass) {
        for (const struct Part* part = parts; part < parts + count; ++part) {
            const int cloth = pass ? part->cloth : NO_CLOTH;
            if (part->from == part->to) {
                DrawBall(figure, part->from, cloth);
            } else {
                DrawTube(figure, part->from, part->to, cloth);
            }
        }
    }
}

static void DrawArm(const struct Figure* figure, int shoulder) {
    const int covered = figure->fighter->armourShown & UPPER_SHOWN;
    const u8 s = (u8)shoulder;
    const struct Part parts[] = {
        {s + 1, s + 3, SKIN},   {s, s + 1, SHIRT},
        {s + 1, s + 1, SKIN},   {s, s, (i8)(covered ? UPPER_ARMOUR : SHIRT)},
        {s + 3, s + 3, GLOVES},
    };
    DrawParts(figure, parts, sizeof parts / sizeof *parts);
}

static void DrawLeg(const struct Figure* figure, int thigh) {
    const int covered = figure->fighter->armourShown & LOWER_SHOWN;
    const u8 t = (u8)thigh;
    const struct Part parts[] = {
        {t + 3, t + 4, SHOES},
        {t + 4, t + 4, SHOES},
        {t + 1, t + 3, (i8)(covered ? LOWER_ARMOUR : TROUSERS)},
        {t + 3, t + 3, SHOES},
        {t, t + 1, TROUSERS},
        {t, t, TROUSERS},
        {t + 1, t + 1, (i8)(covered ? LOWER_ARMOUR : TROUSERS)},
    };
    DrawParts(figure, parts, sizeof parts / sizeof *parts);
}

static void DrawTrunk(const struct Figure* figure) {
    const int covered = figure->fighter->armourShown & UPPER_SHOWN;
    const struct Part parts[] = {
        {PELVIS, PELVIS, TROUSERS},
        {PELVIS, BELLY, TROUSERS},
        {BELLY, BELLY, SHIRT},
        {BELLY, CHEST, (i8)(covered ? UPPER_ARMOUR : SHIRT)},
        {CHEST, CHEST, (i8)(covered ? UPPER_ARMOUR : SHIRT)},
    };
    DrawParts(figure, parts, sizeof parts / sizeof *parts);
}

static void DrawHead(const struct Figure* figure) {
    const int fromBehind = SeenYaw() > 0x4000 || SeenYaw() < -0x4000;
    const int left = (figure->fighter->flags & LOOKS_BACK) != 0;
    const u16 flip = left != fromBehind ? FLIP_X : 0;
    DrawBall(figure, HEAD, NO_CLOTH);
    AddDisc(&figure->balls[HEAD], figure->radii[HEAD], head_picture, ColorOf(figure, HEAD_TABLE),
            flip, 0);
}

static int PlaceFigure(struct Figure* figure, int player) {
    figure->fighter = &fighters[player];
    figure->player = player;
    for (int i = 0; i < BALLS; ++i) {
        if (!Project(&BallsOf(player)[i], &figure->balls[i])) return 0;
        figure->radii[i] = LinesOf(ball_radii[player][i], figure->balls[i].depth);
    }
    const i32 aside = figure->balls[PELVIS].x - SCREEN_WIDTH / 2, limit = FighterLimit() + 60;
    return aside > -limit && aside < limit;
}

static void DrawShadow(int player) {
    struct Point ground = BallsOf(player)[PELVIS];
    ground.y = 0;
    struct OnScreen at;
    if (!Project(&ground, &at)) return;
    const i32 radius = LinesOf(METRE / 3, at.depth);
    const struct Shape shadow = {
        .kind = SCALED_SPRITE | FROM_CENTER,
        .mode = TABLE_OF_16 | NO_END_CODES | MESH,
        .color = (TABLES + OUTLINE_TABLE * TABLE) / 8,
        .picture = ball_picture,
        .width = BALL_SIZE,
        .height = BALL_SIZE,
        .corners = {{(short)at.x, (short)at.y}, {(short)Across(2 * radius), (short)(radius / 2)}},
    };
    AddShape(&shadow);
}

static void DrawFigure(const struct Figure* figure) {
    const int leftIsFar = figure->balls[LEFT_SHOULDER].depth > figure->balls[RIGHT_SHOULDER].depth;
    const int farArm = leftIsFar ? LEFT_SHOULDER : RIGHT_SHOULDER,
              nearArm = leftIsFar ? RIGHT_SHOULDER : LEFT_SHOULDER;
    const int farLeg = leftIsFar ? LEFT_THIGH : RIGHT_THIGH,
              nearLeg = leftIsFar ? RIGHT_THIGH : LEFT_THIGH;
    DrawArm(figure, farArm);
    DrawLeg(figure, farLeg);
    DrawLeg(figure, nearLeg);
    DrawTrunk(figure);
    DrawHead(figure);
    DrawArm(figure, nearArm);
}

void DrawFighters(void) {
    static struct Figure figures[2];
    int seen[2];
    for (int player = 0; player < 2; ++player) {
        seen[player] = PlaceFigure(&figures[player], player);
        if (seen[player] && !IsSeenFromBelow()) DrawShadow(player);
    }
    // Who strikes is drawn over the other, unless he stands behind him.
    const i32 gap = figures[0].balls[PELVIS].depth - figures[1].balls[PELVIS].depth;
    int first = gap > 0 ? 0 : 1;
    if (gap > -4000 && gap < 4000)
        first = attacking_balls[0] || fighters[0].moveFlags & THROWING ? 1 : 0;
    if (seen[first]) DrawFigure(&figures[first]);
    if (seen[!first]) DrawFigure(&figures[!first]);
}
