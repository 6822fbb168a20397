#include "tools/board_run/sound_processor_bench.h"

#include "tests/support/m68k_guest.h"
#include "tools/board_run/guest_bench.h"

void BenchSoundProcessor() {
    BenchGuest<support::M68kGuest>({"68000",
                                    "qemu-m68k -cpu m68000",
                                    "m68k_",
                                    {"sorting", "checksum", "decimal", "division", "strings"}});
}
