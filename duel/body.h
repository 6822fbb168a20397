// A fighter's body: 22 balls on a skeleton that is bent as his move wants it.
#pragma once

#include "duel.h"

enum Ball {
    HEAD,
    CHEST,
    BELLY,
    LEFT_SHOULDER,
    LEFT_ELBOW,
    LEFT_FOREARM,
    LEFT_FIST,
    RIGHT_SHOULDER,
    RIGHT_ELBOW,
    RIGHT_FOREARM,
    RIGHT_FIST,
    PELVIS,
    LEFT_THIGH,
    LEFT_KNEE,
    LEFT_SHIN,
    LEFT_HEEL,
    LEFT_TOES,
    RIGHT_THIGH,
    RIGHT_KNEE,
    RIGHT_SHIN,
    RIGHT_HEEL,
    RIGHT_TOES,
};

int SquareRoot(u32 square);
// The height of a fighter against the others', a 16.16 number.
void SetRadii(int player, i32 size);
// Brings the drawn pose nearer to the one that is wanted.
void BendTowards(union Fighter* fighter, int pose, int quickness);
void PlaceBalls(int player);
// The balls that a limb strikes with, a bit for each.
u32 BallsOfLimb(int limb);
