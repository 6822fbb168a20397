// How long the software VDP1 takes for frames full of sprites and polygons.
#pragma once

// Prints the milliseconds of a frame for each kind of command.
void BenchSprites();
