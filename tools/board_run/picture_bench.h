// How long the software renderer takes for a full picture.
#pragma once

// Draws frames with four scroll layers, the rotated floor and 400 sprites, and prints the time that
// one takes. 4 ms is what the rest of a frame leaves it on one core.
void BenchPicture();
