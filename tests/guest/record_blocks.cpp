// record-blocks PROGRAM DATABASE: runs a guest program and notes all of its code that was reached.
#include <cstdio>
#include <optional>

#include "tests/support/guest_program.h"
#include "tests/support/translated_sh2_guest.h"

int main(int argc, char** argv) {
    if (argc != 3) return 2;
    const std::optional<support::GuestProgram> program = support::ReadGuestProgram(argv[1]);
    if (!program) {
        std::fprintf(stderr, "Cannot read '%s' as a guest program\n", argv[1]);
        return 1;
    }
    std::remove(argv[2]);
    trevask::Options options;
    options.blockDatabase = argv[2];
    constexpr uint32_t kArguments = 2;  // The program does its work for each.
    return support::TranslatedSh2Guest(*program, kArguments, options).Run() ? 0 : 1;
}
