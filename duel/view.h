// How the ring is seen: the camera, and where the points of the ring lie on the screen.
#pragma once

#include "duel.h"

enum { SCREEN_WIDTH = 352, SCREEN_HEIGHT = 224 };

struct OnScreen {
    i32 x, y, depth;
};

void StartView(void);
// The camera looks at the point from so far away. At an angle of 0 it looks across the ring.
void AimCamera(const struct Point* at, int pitch, int yaw, i32 distance);
// Works out the matrix. The hooks of a turned camera come in here.
void BuildView(void);
// False for what is behind the camera or too near.
int Project(const struct Point* point, struct OnScreen* place);
// How many lines of the screen a length has at that depth.
i32 LinesOf(i32 length, i32 depth);
// Where the camera that is seen through looks: a part of the turn, and the line of the horizon.
int SeenYaw(void);
int HorizonLine(void);
// Whether it is below the ground.
int IsSeenFromBelow(void);
// Half the width of what is drawn of fighters and of the floor.
i32 FighterLimit(void);
i32 FloorLimit(void);
