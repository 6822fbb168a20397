// What the game layer tells the rest of the program about the game, and the features in force.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace trevask {

// Unlocks something in the game's own save while it is read.
struct SavePatch {
    uint32_t offset;
    uint8_t byteCount;  // 1 to 4, a big-endian number.
    bool add;           // A count that is raised to `value`, or else bits to set.
    uint32_t value;
    std::string feature;  // Only while this one is on; empty = always.
};

struct Game {
    std::string unlockFeature;  // The feature that turns the save patches on.
    std::string saveName;       // The save that they change.
    std::vector<SavePatch> savePatches;
};

Game& TheGame();

int32_t FeatureValue(std::string_view id);
bool FeatureOn(std::string_view id);
// For this run only: nothing is saved.
void SetFeatureForNow(std::string_view id, int32_t value);

}  // namespace trevask
