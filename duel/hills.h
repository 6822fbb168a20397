// The hills on the horizon.
#pragma once

typedef unsigned short u16;

void PlaceHills(void);
void ColorHills(u16 far, u16 near, u16 edge);
// How many dots they have moved aside, and the screen's line on which they stand.
void ShowHills(int across, int foot);
