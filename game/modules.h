// What the game layer is made of. Each module registers its features, lifts and callbacks.
#pragma once

namespace trevask {

void RegisterCamera();
void RegisterCheats();
void RegisterEnding();
void RegisterFightInputLifts();
void RegisterFightLifts();
void RegisterPictures();
void RegisterRoundLifts();
void RegisterThrowLifts();
void RegisterWidescreen();

void CameraAfterFrame();
void WidescreenAfterFrame();

}  // namespace trevask
