// What the training aids show over the game's picture.
#pragma once

namespace kr::training {

// Notes the game's view, for what is laid over the fighters.
void RegisterViewHook();
// Everything anew, every frame: what is no longer shown is gone.
void DrawOverlays();

}  // namespace kr::training
