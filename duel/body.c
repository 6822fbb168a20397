#include "body.h"

#include "moves.h"

// Positions in a body are counted in 1024ths.
enum { UPPER_ARM = 17 * 16, THIGH = 27 * 16, SHOULDER_WIDTH = 11 * 16, HIP_WIDTH = 6 * 16 };

int SquareRoot(u32 square) {
    u32 root = 0;
    for (u32 bit = 1u << 30; bit; bit >>= 2) {
        if (square >= root + bit) {
            square -= root + bit;
            root = root >> 1 | bit;
        } else {
            root >>= 1;
        }
    }
    return (int)root;
}

void SetRadii(int player, i32 size) {
    static const u16 kRadii[BALLS] = {7600, 10923, 9300, 5600, 4300, 4000, 4900, 5600,
                                      4300, 4000,  4900, 9200, 6900, 5500, 4700, 4100,
                                      3500, 6900,  5500, 4700, 4100, 3500};
    for (int i = 0; i < BALLS; ++i) ball_radii[player][i] = Times(kRadii[i], size);
}

u32 BallsOfLimb(int limb) {
    static const u32 kBalls[] = {
        1 << LEFT_FOREARM | 1 << LEFT_FIST,
        1 << RIGHT_FOREARM | 1 << RIGHT_FIST,
        1 << LEFT_SHIN | 1 << LEFT_HEEL | 1 << LEFT_TOES,
        1 << RIGHT_SHIN | 1 << RIGHT_HEEL | 1 << RIGHT_TOES,
    };
    return kBalls[limb];
}

void BendTowards(union Fighter* fighter, int pose, int quickness) {
    for (int i = 0; i < POSE_NUMBERS; ++i) {
        const int wanted = kPoses[pose][i] * 16, way = wanted - fighter->pose[i];
        int step = way * quickness >> 4;
        if (step == 0 && way != 0) step = way > 0 ? 1 : -1;
        fighter->pose[i] = (i16)(fighter->pose[i] + step);
    }
}

struct Joint {
    int ahead, up, aside;
};

// The joint between two equal bones, bent ahead or back. The end comes nearer if it is out of
// reach.
static struct Joint Bend(struct Joint root, struct Joint* end, int bone, int ahead) {
    int dx = end->ahead - root.ahead, dy = end->up - root.up;
    int distance = SquareRoot((u32)(dx * dx + dy * dy)) + 1;
    const int reach = 2 * bone - 4;
    if (distance > reach) {
        dx = dx * reach / distance;
        dy = dy * reach / distance;
        end->ahead = root.ahead + dx;
        end->up = root.up + dy;
        distance = reach;
    }
    const int bent = SquareRoot((u32)(bone * bone - distance * distance / 4)) * ahead;
    return (struct Joint){root.ahead + dx / 2 - dy * bent / distance,
                          root.up + dy / 2 + dx * bent / distance, (root.aside + end->aside) / 2};
}

static struct Joint Between(struct Joint a, struct Joint b, int quarters) {
    return (struct Joint){a.ahead + (b.ahead - a.ahead) * quarters / 4,
                          a.up + (b.up - a.up) * quarters / 4,
                          a.aside + (b.aside - a.aside) * quarters / 4};
}

static void PlaceArm(struct Joint* balls, struct Joint chest, const i16* hand, int side) {
    const struct Joint shoulder = {chest.ahead, chest.up + 5 * 16, side * SHOULDER_WIDTH};
    struct Joint fist = {hand[0], hand[1], side * SHOULDER_WIDTH / 2};
    balls[0] = shoulder;
    balls[1] = Bend(shoulder, &fist, UPPER_ARM, -1);
    balls[2] = Between(balls[1], fist, 2);
    balls[3] = fist;
}

static void PlaceLeg(struct Joint* balls, struct Joint pelvis, const i16* foot, int side) {
    const struct Joint hip = {pelvis.ahead, pelvis.up - 3 * 16, side * HIP_WIDTH};
    struct Joint heel = {foot[0], foot[1] + 16, side * (HIP_WIDTH + 32)};
    const struct Joint knee = Bend(hip, &heel, THIGH, 1);
    balls[0] = Between(hip, knee, 2);
    balls[1] = knee;
    balls[2] = Between(knee, heel, 2);
    balls[3] = heel;
    // The toes point away from the shin.
    const int x = heel.ahead - knee.ahead, y = heel.up - knee.up;
    balls[4] = (struct Joint){heel.ahead - y / 5, heel.up + x / 5, heel.aside};
}

void PlaceBalls(int player) {
    const union Fighter* const fighter = &fighters[player];
    const i16* const pose = fighter->pose;
    struct Joint joints[BALLS];
    const struct Joint pelvis = {pose[0], pose[1], 0}, chest = {pose[2], pose[3], 0};
    joints[PELVIS] = pelvis;
    joints[CHEST] = chest;
    joints[BELLY] = Between(pelvis, chest, 2);
    joints[HEAD] = Between((struct Joint){pose[4], pose[5], 0}, chest, 1);
    PlaceArm(&joints[LEFT_SHOULDER], chest, pose + 6, -1);
    PlaceArm(&joints[RIGHT_SHOULDER], chest, pose + 8, 1);
    PlaceLeg(&joints[LEFT_THIGH], pelvis, pose + 10, -1);
    PlaceLeg(&joints[RIGHT_THIGH], pelvis, pose + 12, 1);

    const int way = fighter->flags & LOOKS_BACK ? -64 : 64;
    const i32 size = ball_radii[player][CHEST] * 6;  // About one.
    struct Point* const balls = BallsOf(player);
    for (int i = 0; i < BALLS; ++i) {
        balls[i].x = fighter->place.x + Times(joints[i].ahead * way, size);
        balls[i].y = fighter->place.y + Times(joints[i].up * 64, size);
        balls[i].z = fighter->place.z + Times(joints[i].aside * way, size);
    }
}
