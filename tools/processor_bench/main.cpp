// How many million SH-2 instructions a second the board makes of the guest programs, interpreted
// and translated, and how many qemu, which translates them as they run. Arguments choose some
// programs.
#include "tests/support/sh2_guest.h"
#include "tests/support/translated_sh2_guest.h"
#include "tools/board_run/guest_bench.h"

int main(int argc, char** argv) {
    GuestPrograms programs = Sh2Programs("interpreted");
    if (argc > 1) programs.names.assign(argv + 1, argv + argc);
    BenchGuest<support::Sh2Guest>(programs);
    programs.processor = "translated";
    BenchGuest<support::TranslatedSh2Guest>(programs);
}
