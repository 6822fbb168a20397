#pragma once

// Puts waves, an echo and the driver into the sound processor's hands, and switches it on.
void StartSound(void);
