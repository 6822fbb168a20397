// The staff roll's song fades out over the picture of the winner that follows it.
#include "game/ending.h"

#include "game/guest_places.h"
#include "game/modules.h"
#include "runtime/game_registry.h"
#include "runtime/guest.h"
#include "runtime/lift.h"

namespace trevask {
namespace {

constexpr uint32_t kPictureFrames = 318;

// Looks on while the game's own routine shows the picture.
bool EndingPicture(Guest& guest) {
    constexpr uint32_t kProgress = 0x060E0004;
    constexpr uint32_t kMasterVolume = 0x25B00401, kSoundCommand = 0x25A03C20;
    constexpr uint32_t kStopSong = 160, kStopCommand = 0xA00001FF;
    if (!FeatureOn("ending_fade") || guest.Read8(kProgress) <= 8) return false;
    const uint32_t framesLeft = guest.Read32(kWait);
    if (framesLeft > kPictureFrames) return false;
    guest.Write8(kMasterVolume, EndingVolume(framesLeft));
    if (framesLeft == kStopSong && guest.Read32(kSoundCommand) == 0) {
        guest.Write32(kSoundCommand, kStopCommand);
    }
    return false;
}

}  // namespace

// A step down about every ten frames.
uint8_t EndingVolume(uint32_t framesLeft) {
    constexpr uint32_t kSilent = 169, kOver = 3;
    constexpr uint8_t kFull = 15;
    if (framesLeft < kOver) return kFull;
    if (framesLeft < kSilent) return 0;
    return static_cast<uint8_t>(kFull - ((kPictureFrames - framesLeft) * 6554 >> 16));
}

void RegisterEnding() {
    TheGame().features.push_back(
        {"ending_fade", "Game", "Staff roll's song fades out",
         "After the staff roll the song fades out over the winner's picture, rather than going on "
         "into the GAME OVER music.",
         ostrel::kOnWhenEnhanced});
    const Lift lift = {"EndingPicture", 0x0601E02A, 164, kByShape, EndingPicture, 0, 0};
    RegisterLifts(&lift, 1);
}

}  // namespace trevask
