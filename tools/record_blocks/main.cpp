// record-blocks PROGRAM.elf|DISC DATABASE: runs a guest program, or a disc for a few seconds, and
// notes all of its code that was reached. The build makes translated code of that.
#include <cstdio>
#include <string_view>

#include "port/core/pad_bits.h"
#include "port/core/port.h"
#include "tests/support/guest_program.h"
#include "tests/support/translated_sh2_guest.h"

namespace {

bool RunProgram(const char* path, const char* database) {
    const auto program = support::ReadGuestProgram(path);
    if (!program) return false;
    trevask::Options options;
    options.blockDatabase = database;
    constexpr uint32_t kArguments = 2;  // The program does its work for each.
    return support::TranslatedSh2Guest(*program, kArguments, options).Run();
}

bool RunDisc(const char* path, const char* database) {
    port::Options options;
    options.discPath = path;
    options.blockDatabasePath = database;
    options.headless = true;
    port::Port port(options);
    if (!port.Init()) return false;
    // Right leads from one of the demo's scenes to the next.
    constexpr uint64_t kFrames = 1000, kFramesEach = 56;
    while (port.frameCounter < kFrames) {
        port.pads[0] = port.frameCounter % kFramesEach < kFramesEach / 2 ? port::kRight : 0;
        port.RunFrame();
    }
    port.Shutdown();
    return true;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 3) return 2;
    std::remove(argv[2]);
    const bool program = std::string_view(argv[1]).ends_with(".elf");
    if (program ? RunProgram(argv[1], argv[2]) : RunDisc(argv[1], argv[2])) return 0;
    std::fprintf(stderr, "Cannot run '%s'\n", argv[1]);
    return 1;
}
