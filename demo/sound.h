#pragma once

// Puts waves, an echo and the driver into the sound processor's hands, and switches it on.
void StartSound(void);

// All slots that the tune leaves free hold a soft chord below it, or let it go.
void HoldChord(int on);

// Has the disc's own track played over and over.
void StartMusic(void);
