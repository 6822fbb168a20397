#include "tools/board_run/interpreter_bench.h"

#include "tests/support/m68k_guest.h"
#include "tests/support/sh2_guest.h"
#include "tools/board_run/guest_bench.h"

void BenchInterpreters() {
    BenchGuest<support::Sh2Guest>(Sh2Programs("SH-2"));
    BenchGuest<support::M68kGuest>({"68000",
                                    "qemu-m68k -cpu m68000",
                                    "m68k_",
                                    {"sorting", "checksum", "decimal", "division", "strings"}});
}
