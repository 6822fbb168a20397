#include "tools/board_run/processor_bench.h"

#include "tests/support/sh2_guest.h"
#include "tools/board_run/guest_bench.h"

void BenchProcessor() {
    BenchGuest<support::Sh2Guest>({"SH-2",
                                   "qemu-sh4eb",
                                   "",
                                   {"branches", "checksum", "decimal", "division", "operations",
                                    "sorting", "strings", "wide_numbers"}});
}
