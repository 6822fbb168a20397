#include "runtime/bios/bios_state.h"
#include "runtime/machine/sh2.h"

namespace trevask::hle {

void SetUpBackupLibrary(machine::SH2& cpu) { cpu.R[0] = 0; }

// No device is there yet.
void RunBackupService(machine::SH2& cpu, uint32_t) { cpu.R[0] = 1; }

}  // namespace trevask::hle
