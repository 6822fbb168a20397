#include "runtime/library/routines.h"

#include <cstdlib>

#include "runtime/library/hooks.h"

namespace trevask::shared {

const Routine kGfsOpen = {"GFS Open", 64, kByOthers, DiscFileHook};
const Routine kGfsStart = {"GFS Start", 64, kByOthers, GfsStartHook};
const Routine kGfsPoll = {"GFS Poll", 64, kByOthers, GfsPollHook};
const Routine kGfsClose = {"GFS Close", 64, kByOthers, GfsCloseHook};
const Routine kCdPlay = {"CdPlay", 68, kByShape, CdPlayHook};
const Routine kCdSeek = {"CdSeek", 38, kByShape, CdSeekHook};
const Routine kCdGetCurStat = {"GetCurStat", 68, kByShape, CdStatusHook};
const Routine kPerSendCommand = {"SendCommand", 60, kByShape, PeripheralHook};
const Routine kUrvLoadFile = {"LoadFile", 122, kByShape, LoadFileHook};
const Routine kUrvReadPads = {"ReadPads", 68, kByShape, ReadPadsHook};

void Register(const Routine& routine, uint32_t address, const char* name) {
    const Lift lift = {.name = name ? name : routine.name,
                       .address = address,
                       .length = routine.length,
                       .fingerprint = routine.fingerprint,
                       .function = routine.hook,
                       .rewrite = 0,
                       .checkMask = 0};
    RegisterLifts(&lift, 1);
    if (routine.hook == PeripheralHook) {
        [[maybe_unused]] static const int atExit = std::atexit(ReportPeripheralChecks);
    }
}

void State(Archive& archive) {
    FileState(archive);
    PeripheralState(archive);
}

}  // namespace trevask::shared
