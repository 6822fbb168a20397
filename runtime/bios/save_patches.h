// The game's own save is read with extra content unlocked, while the backup memory keeps the
// player's progress without it. `differences` holds what each patch added to the save last read.
#pragma once

#include <cstdint>
#include <vector>

namespace trevask::bup {
struct BackupFile;
}

namespace trevask::hle {

// For a save that the game reads.
void PutPatchesIn(bup::BackupFile& save, std::vector<uint32_t>& differences);
// For a save that the game writes, or compares with the stored one. What the game itself has taken
// away, as when the player starts afresh, no longer counts as added: it may be earned from then on.
void TakePatchesOut(bup::BackupFile& save, std::vector<uint32_t>& differences);

}  // namespace trevask::hle
