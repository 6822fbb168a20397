// What the game layer is made of. Each module registers its features, lifts and callbacks.
#pragma once

namespace trevask {

void RegisterCheats();
void RegisterEnding();
void RegisterPictures();
void RegisterWidescreen();

void WidescreenAfterFrame();

}  // namespace trevask
