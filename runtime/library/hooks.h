// The hooks behind the routines, and their shares of the saved state.
#pragma once

#include "runtime/guest.h"

namespace trevask {
struct Archive;
}

namespace trevask::shared {

bool DiscFileHook(Guest& guest);
bool GfsStartHook(Guest& guest);
bool GfsPollHook(Guest& guest);
bool GfsCloseHook(Guest& guest);
bool LoadFileHook(Guest& guest);
void FileState(Archive& archive);

bool CdPlayHook(Guest& guest);
bool CdSeekHook(Guest& guest);
bool CdStatusHook(Guest& guest);

bool ReadPadsHook(Guest& guest);
bool PeripheralHook(Guest& guest);
void PeripheralState(Archive& archive);
// What TREVASK_PER_CHECK has found.
void ReportPeripheralChecks();

// The routine's work is done: the game's own does not run.
inline bool Answered(Guest& guest, uint32_t result, uint32_t cycles) {
    guest.R(0) = result;
    guest.Return(cycles);
    return true;
}

}  // namespace trevask::shared
