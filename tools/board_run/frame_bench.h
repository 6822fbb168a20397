// How long a frame of a full game takes, unit by unit, and what going back in time costs.
#pragma once

// Plays the demo disc's fullest scene, with every slot of the sound chip sounding, in three ways:
// interpreted, translated, and translated as an online match runs a frame again. Prints
// milliseconds of processor time: the median, and the bounds of the middle 80 %.
// False when that disc isn't built.
bool BenchFrame();
