#include "runtime/library/routines.h"

#include <cstdlib>

#include "runtime/library/hooks.h"

namespace trevask::shared {

const Routine kGfsOpen = {"GFS Open", 64, kInTable, DiscFileHook};
const Routine kGfsStart = {"GFS Start", 64, kInTable, GfsStartHook};
const Routine kGfsPoll = {"GFS Poll", 64, kInTable, GfsPollHook};
const Routine kGfsClose = {"GFS Close", 64, kInTable, GfsCloseHook};
const Routine kCdPlay = {"CdPlay", 68, kInTable, CdPlayHook};
const Routine kCdSeek = {"CdSeek", 38, kInTable, CdSeekHook};
const Routine kCdGetCurStat = {"GetCurStat", 68, kInTable, CdStatusHook};
const Routine kPerSendCommand = {"SendCommand", 60, kInTable, PeripheralHook};
const Routine kUrvLoadFile = {"LoadFile", 122, kInTable, LoadFileHook};
const Routine kUrvReadPads = {"ReadPads", 68, kInTable, ReadPadsHook};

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
