#include "tools/board_run/sound_processor_bench.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "tests/support/guest_program.h"
#include "tests/support/m68k_guest.h"

namespace {

// Of each program: enough for qemu's start not to count.
constexpr uint64_t kInstructions = 100'000'000;

template <typename Work>
double Seconds(Work work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// A program does its work once for each argument, its own name among them.
std::string QemuCommand(const std::string& path, uint32_t arguments) {
    std::string command = "qemu-m68k -cpu m68000 '" + path + "'";
    for (uint32_t i = 1; i < arguments; ++i) command += " 1";
    return command;
}

}  // namespace

void BenchSoundProcessor() {
    double million = 0, seconds = 0, qemuSeconds = 0;
    for (const char* name : {"sorting", "checksum", "decimal", "division", "strings"}) {
        const std::string path = KORVANE_GUEST_DIR "/m68k_" + std::string(name) + ".elf";
        const auto program = support::ReadGuestProgram(path);
        const uint64_t once = program ? support::M68kGuest(*program).Run() : 0;
        if (!once || !support::OutputOf(QemuCommand(path, 1))) {
            std::printf("68000: %s does not run; cross tools or qemu-m68k are missing\n", name);
            return;
        }
        const uint32_t rounds = kInstructions / once + 1;
        support::M68kGuest guest(*program, rounds);
        uint64_t count = 0;
        const double spent = Seconds([&] { count = guest.Run(); });
        const double qemuSpent = Seconds([&] { support::OutputOf(QemuCommand(path, rounds)); });
        std::printf("68000 %-9s %5.0f million instructions a second, qemu %5.0f\n", name,
                    count / spent / 1e6, count / qemuSpent / 1e6);
        million += count / 1e6;
        seconds += spent;
        qemuSeconds += qemuSpent;
    }
    std::printf("68000 %-9s %5.0f million instructions a second, qemu %5.0f\n", "in all",
                million / seconds, million / qemuSeconds);
}
