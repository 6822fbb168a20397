#pragma once

namespace trevask {

// The text of fingerprints.txt, here and in demo/, which is built into the program. A disc's own
// table is made by playing it until its program runs:
//   TREVASK_WRITE_FINGERPRINTS=game/fingerprints.txt korvane --disc GAME.cue --headless --frames
//   3000
extern const char kFingerprints[];

}  // namespace trevask
