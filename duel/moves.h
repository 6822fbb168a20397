// What fighters can do, and how they look while they do it.
#pragma once

#include "duel.h"

// Moves of the first row leave the fighter free to begin another.
enum MoveNumber {
    STAND,
    WALK_AHEAD,
    WALK_BACK,
    CROUCH,
    GUARD_HIGH,
    GUARD_LOW,

    JAB = 0x10,
    SECOND_JAB,
    ELBOW,
    LOW_JAB,
    SIDE_KICK,
    ROUND_KICK,
    LOW_KICK,
    JUMP,
    JUMP_KICK,
    GRAB,
    SHOULDER_THROW,
    BACK_THROW,
    LOW_THROW,
    RISING_KICK,
    RISING_SWEEP,

    HIT_HIGH = 0x30,
    HIT_LOW,
    GUARDED_HIGH,
    GUARDED_LOW,
    KNOCKED_DOWN,
    LIE,
    RISE,
    ROLL_AHEAD,
    ROLL_BACK,
    ROLL_ASIDE,
    LAND,
    OVER_THE_SHOULDER,
    THROWN_BACK,
    THROWN_LOW,
    BREAK_FREE,

    CHEER = 0x40,
    SALUTE,
    HANG_HEAD,
    MOVES,
};

enum Level { HIGH, MID, LOW };

// Entries of a move's list, four bytes each. A list ends with a 0.
enum EntryKind {
    POSE_ENTRY = 1,  // From a frame on: a pose, and how quickly it is taken, in 16ths.
    HIT_ENTRY,       // Level, power, limb.
    EFFECT_ENTRY,    // Frames of stun, how far the other is pushed, whether it knocks him down.
    LEAP_ENTRY,      // In a frame: speed ahead and up.
    THROWN_ENTRY,    // Frames that the thrown one needs to recover, and his move.
    FLAGS_ENTRY,     // Of the fighter's state, 24 bits.
    NEXT_ENTRY,      // The move that follows.
};

enum Limb { LEFT_HAND, RIGHT_HAND, LEFT_FOOT, RIGHT_FOOT };

// Four numbers, then its entries.
struct Move {
    i16 length, hitsFrom, hitsUntil, freeFrom;
    u8 entries[];
};

struct Entry {
    u8 kind, a, b, c;
};

void StartMoves(void);
const struct Move* MoveOf(int number);
// Null when the move has none of that kind.
const struct Entry* FindEntry(int move, int kind);

// A pose's seven points: pelvis, chest, head, left and right hand, left and right foot. Each has
// how far ahead it is and how high, in 64ths.
enum { POSE_NUMBERS = 14 };
enum Pose {
    P_STAND,
    P_STEP_LEFT,
    P_STEP_RIGHT,
    P_CROUCH,
    P_GUARD,
    P_GUARD_LOW,
    P_JAB_DRAWN,
    P_JAB,
    P_CROSS,
    P_ELBOW,
    P_LOW_JAB,
    P_KNEE,
    P_SIDE_KICK,
    P_ROUND_KICK,
    P_LOW_KICK,
    P_JUMP,
    P_JUMP_KICK,
    P_GRAB,
    P_LIFT,
    P_HURL,
    P_HIT_HIGH,
    P_HIT_LOW,
    P_FALL,
    P_LIE,
    P_RISE,
    P_ROLL,
    P_CARRIED,
    P_CHEER,
    P_SALUTE,
    P_HANG_HEAD,
};
extern const i8 kPoses[][POSE_NUMBERS];
