#include "moves.h"

const i8 kPoses[][POSE_NUMBERS] = {
    [P_STAND] = {0, 50, 3, 77, 7, 101, 27, 85, 15, 74, 16, 3, -17, 3},
    [P_STEP_LEFT] = {1, 51, 4, 78, 8, 102, 26, 84, 14, 75, 20, 9, -13, 3},
    [P_STEP_RIGHT] = {1, 51, 4, 78, 8, 102, 28, 85, 16, 74, 13, 3, -9, 9},
    [P_CROUCH] = {-4, 29, 4, 54, 11, 76, 28, 62, 17, 52, 17, 3, -17, 3},
    [P_GUARD] = {-4, 49, -2, 76, -3, 99, 17, 99, 15, 84, 14, 3, -19, 3},
    [P_GUARD_LOW] = {-6, 29, -1, 54, 0, 76, 18, 77, 16, 62, 16, 3, -17, 3},
    [P_JAB_DRAWN] = {-3, 49, -1, 76, 4, 99, 12, 82, 8, 74, 16, 3, -17, 3},
    [P_JAB] = {6, 49, 13, 76, 16, 99, 48, 88, 6, 76, 22, 3, -17, 3},
    [P_CROSS] = {9, 48, 18, 75, 20, 98, 12, 84, 53, 88, 22, 3, -14, 5},
    [P_ELBOW] = {12, 44, 22, 70, 27, 92, 46, 76, 18, 78, 32, 3, -16, 3},
    [P_LOW_JAB] = {2, 29, 12, 53, 17, 75, 46, 56, 10, 52, 22, 3, -16, 3},
    [P_KNEE] = {2, 53, -2, 79, -1, 103, 20, 84, 6, 76, 2, 3, 20, 36},
    [P_SIDE_KICK] = {6, 53, -10, 78, -16, 100, 10, 82, -16, 68, 0, 3, 54, 66},
    [P_ROUND_KICK] = {4, 55, -10, 79, -15, 101, 4, 70, -20, 88, -2, 3, 43, 90},
    [P_LOW_KICK] = {-6, 27, -12, 53, -9, 75, 8, 54, -20, 34, -14, 3, 43, 7},
    [P_JUMP] = {0, 54, 3, 81, 6, 104, 18, 98, -8, 92, 10, 20, -12, 16},
    [P_JUMP_KICK] = {2, 54, -10, 78, -12, 101, 8, 84, -14, 74, -6, 22, 48, 40},
    [P_GRAB] = {8, 49, 16, 76, 18, 99, 44, 84, 42, 76, 21, 3, -15, 3},
    [P_LIFT] = {-2, 48, -8, 76, -6, 100, 8, 112, -8, 112, 14, 3, -18, 3},
    [P_HURL] = {8, 42, 24, 64, 34, 82, 46, 48, 42, 44, 22, 3, -16, 3},
    [P_HIT_HIGH] = {-8, 49, -15, 75, -25, 96, 6, 70, -20, 62, 10, 3, -21, 3},
    [P_HIT_LOW] = {-8, 45, 8, 68, 17, 87, 14, 56, 8, 50, 12, 3, -19, 3},
    [P_FALL] = {-4, 34, -26, 48, -44, 62, -6, 72, -36, 30, 34, 56, 28, 40},
    [P_LIE] = {0, 9, -27, 10, -50, 9, -16, 6, -44, 5, 48, 5, 44, 7},
    [P_RISE] = {-4, 25, 4, 47, 14, 66, 22, 24, 4, 26, 20, 3, -12, 4},
    [P_ROLL] = {0, 16, 10, 30, 22, 22, 28, 10, 24, 8, 14, 4, 6, 12},
    [P_CARRIED] = {20, 88, 44, 86, 62, 72, 54, 60, 40, 56, -26, 74, -30, 64},
    [P_CHEER] = {0, 56, 0, 84, 1, 108, 8, 122, -13, 66, 9, 3, -9, 3},
    [P_SALUTE] = {0, 51, 2, 78, 8, 99, 14, 74, 16, 72, 5, 3, -5, 3},
    [P_HANG_HEAD] = {-2, 48, 4, 72, 16, 90, 12, 46, 4, 44, 8, 3, -10, 3},
};

#define NUMBERS(length, from, until, free) 0, length, 0, from, 0, until, 0, free
#define FOR_EVER 0x7F, 0, 0, 0, 0, 0, 0x7F, 0
#define POSE(frame, pose, quickness) POSE_ENTRY, frame, pose, quickness
#define HIT(level, power, limb) HIT_ENTRY, level, power, limb
#define EFFECT(stun, push, down) EFFECT_ENTRY, stun, push, down
#define LEAP(frame, ahead, up) LEAP_ENTRY, frame, (u8)(ahead), up
#define THROWN_AS(recovery, move) THROWN_ENTRY, recovery, 0, move
#define FLAGS(flags) FLAGS_ENTRY, (flags) >> 16 & 0xFF, (flags) >> 8 & 0xFF, (flags)&0xFF
#define NEXT(move) NEXT_ENTRY, move, 0, 0
#define LIST static const u8 __attribute__((aligned(4)))

enum {
    STRIKE = BUSY | ATTACKING | STANDING,
    LYING_DOWN = BUSY | LYING | CANNOT_BE_HIT,
};

LIST kStand[] = {NUMBERS(1, 0, 0, 0), POSE(0, P_STAND, 3), FLAGS(STANDING), 0};
LIST kWalk[] = {NUMBERS(1, 0, 0, 0), FLAGS(STANDING), 0};
LIST kCrouch[] = {NUMBERS(1, 0, 0, 0), POSE(0, P_CROUCH, 5), FLAGS(STANDING), 0};
LIST kGuardHigh[] = {NUMBERS(1, 0, 0, 0), POSE(0, P_GUARD, 7), FLAGS(STANDING), 0};
LIST kGuardLow[] = {NUMBERS(1, 0, 0, 0), POSE(0, P_GUARD_LOW, 7), FLAGS(STANDING), 0};

LIST kJab[] = {
    NUMBERS(22, 8, 10, 20),   POSE(0, P_JAB_DRAWN, 6), POSE(5, P_JAB, 11), POSE(13, P_STAND, 4),
    HIT(HIGH, 12, LEFT_HAND), EFFECT(17, 10, 0),       FLAGS(STRIKE),      0};
LIST kSecondJab[] = {NUMBERS(26, 8, 10, 24),
                     POSE(0, P_JAB, 4),
                     POSE(4, P_CROSS, 11),
                     POSE(14, P_STAND, 4),
                     HIT(HIGH, 16, RIGHT_HAND),
                     EFFECT(20, 16, 0),
                     LEAP(3, 6, 0),
                     FLAGS(STRIKE),
                     0};
LIST kElbow[] = {NUMBERS(36, 13, 16, 33), POSE(0, P_JAB_DRAWN, 5), POSE(9, P_ELBOW, 9),
                 POSE(21, P_STAND, 3),    HIT(MID, 24, LEFT_HAND), EFFECT(24, 22, 0),
                 LEAP(7, 13, 0),          FLAGS(STRIKE),           0};
LIST kLowJab[] = {
    NUMBERS(24, 9, 11, 22), POSE(0, P_CROUCH, 7), POSE(5, P_LOW_JAB, 11), POSE(13, P_CROUCH, 5),
    HIT(MID, 9, LEFT_HAND), EFFECT(14, 8, 0),     FLAGS(STRIKE),          0};
LIST kSideKick[] = {NUMBERS(38, 14, 17, 35), POSE(0, P_KNEE, 6),   POSE(11, P_SIDE_KICK, 10),
                    POSE(20, P_KNEE, 5),     POSE(28, P_STAND, 4), HIT(MID, 26, RIGHT_FOOT),
                    EFFECT(24, 26, 0),       FLAGS(STRIKE),        0};
LIST kRoundKick[] = {NUMBERS(46, 17, 20, 43),
                     POSE(0, P_KNEE, 4),
                     POSE(13, P_ROUND_KICK, 9),
                     POSE(24, P_KNEE, 4),
                     POSE(34, P_STAND, 4),
                     HIT(HIGH, 38, RIGHT_FOOT),
                     EFFECT(0, 26, 1),
                     LEAP(8, 8, 0),
                     FLAGS(STRIKE),
                     0};
LIST kLowKick[] = {
    NUMBERS(36, 13, 16, 33),  POSE(0, P_CROUCH, 6), POSE(9, P_LOW_KICK, 9), POSE(21, P_CROUCH, 4),
    HIT(LOW, 16, RIGHT_FOOT), EFFECT(20, 10, 0),    FLAGS(STRIKE),          0};
LIST kJump[] = {NUMBERS(48, 0, 0, 46),
                POSE(0, P_CROUCH, 8),
                POSE(5, P_JUMP, 6),
                POSE(38, P_CROUCH, 6),
                LEAP(5, 0, 60),
                FLAGS(BUSY | STANDING),
                0};
LIST kJumpKick[] = {
    NUMBERS(48, 8, 22, 46),   POSE(0, P_JUMP, 6), POSE(5, P_JUMP_KICK, 9), POSE(28, P_CROUCH, 5),
    HIT(MID, 30, RIGHT_FOOT), EFFECT(0, 20, 1),   FLAGS(BUSY | ATTACKING), 0};
LIST kGrab[] = {NUMBERS(34, 0, 0, 32), POSE(0, P_GRAB, 7), POSE(14, P_STAND, 3),
                FLAGS(BUSY | STANDING), 0};
LIST kShoulderThrow[] = {NUMBERS(78, 0, 0, 74),
                         POSE(0, P_GRAB, 9),
                         POSE(16, P_LIFT, 3),
                         POSE(36, P_HURL, 7),
                         POSE(58, P_STAND, 3),
                         HIT(HIGH, 48, LEFT_HAND),
                         THROWN_AS(40, OVER_THE_SHOULDER),
                         FLAGS(BUSY | THROWING),
                         0};
LIST kBackThrow[] = {NUMBERS(70, 0, 0, 66),    POSE(0, P_GRAB, 9),
                     POSE(18, P_HIT_HIGH, 4),  POSE(44, P_STAND, 3),
                     HIT(HIGH, 56, LEFT_HAND), THROWN_AS(40, THROWN_BACK),
                     FLAGS(BUSY | THROWING),   0};
LIST kLowThrow[] = {NUMBERS(70, 0, 0, 66),    POSE(0, P_GRAB, 9),
                    POSE(14, P_HURL, 5),      POSE(50, P_STAND, 3),
                    HIT(HIGH, 40, LEFT_HAND), THROWN_AS(36, THROWN_LOW),
                    FLAGS(BUSY | THROWING),   0};
LIST kRisingKick[] = {NUMBERS(40, 15, 18, 37),
                      POSE(0, P_RISE, 5),
                      POSE(10, P_SIDE_KICK, 8),
                      POSE(22, P_STAND, 4),
                      HIT(MID, 18, RIGHT_FOOT),
                      EFFECT(0, 20, 1),
                      FLAGS(STRIKE),
                      0};
LIST kRisingSweep[] = {
    NUMBERS(40, 15, 18, 37),  POSE(0, P_ROLL, 5), POSE(10, P_LOW_KICK, 8), POSE(22, P_CROUCH, 4),
    HIT(LOW, 14, RIGHT_FOOT), EFFECT(0, 16, 1),   FLAGS(STRIKE),           0};

LIST kHitHigh[] = {NUMBERS(24, 0, 0, 24), POSE(0, P_HIT_HIGH, 9), POSE(12, P_STAND, 3),
                   FLAGS(BUSY | HIT_STUN | STANDING), 0};
LIST kHitLow[] = {NUMBERS(24, 0, 0, 24), POSE(0, P_HIT_LOW, 9), POSE(13, P_STAND, 3),
                  FLAGS(BUSY | HIT_STUN | STANDING), 0};
LIST kGuardedHigh[] = {NUMBERS(14, 0, 0, 14), POSE(0, P_GUARD, 12),
                       FLAGS(BUSY | GUARD_STUN | STANDING), 0};
LIST kGuardedLow[] = {NUMBERS(14, 0, 0, 14), POSE(0, P_GUARD_LOW, 12),
                      FLAGS(BUSY | GUARD_STUN | STANDING), 0};
LIST kKnockedDown[] = {NUMBERS(60, 0, 0, 60),
                       POSE(0, P_FALL, 6),
                       LEAP(1, -22, 34),
                       FLAGS(BUSY | HIT_STUN | FALLING),
                       NEXT(LIE),
                       0};
LIST kLie[] = {NUMBERS(46, 0, 0, 46), POSE(0, P_LIE, 7), FLAGS(LYING_DOWN), NEXT(RISE), 0};
LIST kRise[] = {NUMBERS(24, 0, 0, 24), POSE(0, P_RISE, 4), POSE(13, P_STAND, 4), FLAGS(LYING_DOWN),
                0};
LIST kRollAhead[] = {NUMBERS(30, 0, 0, 30), POSE(0, P_ROLL, 5), POSE(18, P_STAND, 4),
                     LEAP(1, 34, 0),        FLAGS(LYING_DOWN),  0};
LIST kRollBack[] = {NUMBERS(30, 0, 0, 30), POSE(0, P_ROLL, 5), POSE(18, P_STAND, 4),
                    LEAP(1, -34, 0),       FLAGS(LYING_DOWN),  0};
LIST kRollAside[] = {NUMBERS(30, 0, 0, 30), POSE(0, P_ROLL, 5), POSE(18, P_CROUCH, 4),
                     FLAGS(LYING_DOWN), 0};
LIST kLand[] = {NUMBERS(14, 0, 0, 14), POSE(0, P_CROUCH, 8), POSE(7, P_STAND, 4),
                FLAGS(BUSY | STANDING), 0};
LIST kOverTheShoulder[] = {NUMBERS(90, 0, 0, 90),
                           POSE(0, P_HIT_HIGH, 6),
                           POSE(16, P_CARRIED, 4),
                           POSE(40, P_FALL, 5),
                           LEAP(36, 62, 30),
                           FLAGS(BUSY | THROWN),
                           NEXT(LIE),
                           0};
LIST kThrownBack[] = {NUMBERS(90, 0, 0, 90),
                      POSE(0, P_HIT_LOW, 6),
                      POSE(14, P_CARRIED, 4),
                      POSE(30, P_FALL, 5),
                      LEAP(26, -56, 36),
                      FLAGS(BUSY | THROWN),
                      NEXT(LIE),
                      0};
LIST kThrownLow[] = {NUMBERS(80, 0, 0, 80),
                     POSE(0, P_HIT_LOW, 6),
                     POSE(20, P_FALL, 6),
                     LEAP(14, -24, 18),
                     FLAGS(BUSY | THROWN),
                     NEXT(LIE),
                     0};
LIST kBreakFree[] = {NUMBERS(26, 0, 0, 26), POSE(0, P_GUARD, 6),    POSE(12, P_STAND, 4),
                     LEAP(1, -22, 0),       FLAGS(BUSY | STANDING), 0};

LIST kCheer[] = {FOR_EVER, POSE(0, P_CROUCH, 3), POSE(16, P_CHEER, 4), FLAGS(BUSY | STANDING), 0};
LIST kSalute[] = {NUMBERS(250, 0, 0, 70), POSE(0, P_STAND, 3),    POSE(24, P_SALUTE, 3),
                  POSE(56, P_STAND, 3),   FLAGS(BUSY | STANDING), 0};
LIST kHangHead[] = {FOR_EVER, POSE(0, P_STAND, 2), POSE(14, P_HANG_HEAD, 2), FLAGS(BUSY | STANDING),
                    0};

extern const u8* move_lists[];
extern u8 entry_sizes[];

void StartMoves(void) {
    static const u8* const kMoves[MOVES] = {
        [STAND] = kStand,
        [WALK_AHEAD] = kWalk,
        [WALK_BACK] = kWalk,
        [CROUCH] = kCrouch,
        [GUARD_HIGH] = kGuardHigh,
        [GUARD_LOW] = kGuardLow,
        [JAB] = kJab,
        [SECOND_JAB] = kSecondJab,
        [ELBOW] = kElbow,
        [LOW_JAB] = kLowJab,
        [SIDE_KICK] = kSideKick,
        [ROUND_KICK] = kRoundKick,
        [LOW_KICK] = kLowKick,
        [JUMP] = kJump,
        [JUMP_KICK] = kJumpKick,
        [GRAB] = kGrab,
        [SHOULDER_THROW] = kShoulderThrow,
        [BACK_THROW] = kBackThrow,
        [LOW_THROW] = kLowThrow,
        [RISING_KICK] = kRisingKick,
        [RISING_SWEEP] = kRisingSweep,
        [HIT_HIGH] = kHitHigh,
        [HIT_LOW] = kHitLow,
        [GUARDED_HIGH] = kGuardedHigh,
        [GUARDED_LOW] = kGuardedLow,
        [KNOCKED_DOWN] = kKnockedDown,
        [LIE] = kLie,
        [RISE] = kRise,
        [ROLL_AHEAD] = kRollAhead,
        [ROLL_BACK] = kRollBack,
        [ROLL_ASIDE] = kRollAside,
        [LAND] = kLand,
        [OVER_THE_SHOULDER] = kOverTheShoulder,
        [THROWN_BACK] = kThrownBack,
        [THROWN_LOW] = kThrownLow,
        [BREAK_FREE] = kBreakFree,
        [CHEER] = kCheer,
        [SALUTE] = kSalute,
        [HANG_HEAD] = kHangHead,
    };
    for (int i = 0; i < MOVES; ++i) move_lists[i] = kMoves[i] ? kMoves[i] : kStand;
    for (int kind = 1; kind <= NEXT_ENTRY; ++kind) entry_sizes[kind] = sizeof(struct Entry);
}

const struct Move* MoveOf(int number) { return (const struct Move*)move_lists[number & 0xFFF]; }

const struct Entry* FindEntry(int move, int kind) {
    const struct Entry* entry = (const struct Entry*)MoveOf(move)->entries;
    for (; entry->kind; ++entry) {
        if (entry->kind == kind) return entry;
    }
    return 0;
}
