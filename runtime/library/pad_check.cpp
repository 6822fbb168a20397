#include "runtime/library/pad_check.h"

#include <algorithm>
#include <cinttypes>
#include <cstdio>

#include "runtime/library/hooks.h"

namespace trevask::shared {
namespace {

constexpr size_t kButtons[] = {2, 3, 6, 7};  // Their places in the controller data.

struct {
    uint64_t requests, status, layout, buttons;
} g_counts;

template <size_t size>
std::array<uint8_t, size> ReadBytes(Guest& guest, uint32_t address) {
    std::array<uint8_t, size> bytes;
    for (uint8_t& byte : bytes) byte = guest.Read8(address++);
    return bytes;
}

// The chip's clock does not follow the requests.
bool SameStatus(const PadAnswer& chip, const PadAnswer& expected) {
    const auto clock = expected.status.begin() + 4, afterClock = clock + 7;
    return std::equal(expected.status.begin(), clock, chip.status.begin()) &&
           std::equal(afterClock, expected.status.end(), chip.status.begin() + 11);
}

bool SameButtons(const PadAnswer& chip, const PadAnswer& expected) {
    return std::ranges::all_of(kButtons,
                               [&](size_t i) { return chip.pads[i] == expected.pads[i]; });
}

bool SameLayout(const PadAnswer& chip, const PadAnswer& expected) {
    std::array<uint8_t, 32> pads = chip.pads;
    for (const size_t i : kButtons) pads[i] = expected.pads[i];
    return pads == expected.pads && chip.statusRegister == expected.statusRegister;
}

void PrintButtons(const PadAnswer& chip, const PadAnswer& expected) {
    std::fputs("peripherals: buttons", stderr);
    for (const size_t i : kButtons) std::fprintf(stderr, " %02X", chip.pads[i]);
    std::fputs(" chip,", stderr);
    for (const size_t i : kButtons) std::fprintf(stderr, " %02X", expected.pads[i]);
    std::fputs(" here\n", stderr);
}

void PrintAll(const PadAnswer& chip, const PadAnswer& expected) {
    constexpr size_t kPadBytesShown = 10;
    const auto print = [](uint8_t there, uint8_t here) {
        std::fprintf(stderr, " %02X/%02X", there, here);
    };
    std::fputs("peripherals: differs: status", stderr);
    for (size_t i = 0; i < chip.status.size(); ++i) print(chip.status[i], expected.status[i]);
    std::fputs(" raw", stderr);
    for (size_t i = 0; i < kPadBytesShown; ++i) print(chip.pads[i], expected.pads[i]);
    std::fputs(" sr", stderr);
    print(chip.statusRegister, expected.statusRegister);
    std::fputs(" (chip/here)\n", stderr);
}

}  // namespace

void CheckChip(Guest& guest, const PadLibrary& library, const PadAnswer& expected) {
    constexpr uint64_t kMostButtonLines = 8, kMostOtherLines = 5;
    PadAnswer chip;
    chip.status = ReadBytes<20>(guest, library.status);
    chip.pads = ReadBytes<32>(guest, library.pads);
    chip.statusRegister = guest.Read8(library.work - 6);

    ++g_counts.requests;
    if (!SameButtons(chip, expected) && ++g_counts.buttons <= kMostButtonLines) {
        PrintButtons(chip, expected);
    }
    const bool status = !expected.hasStatus || SameStatus(chip, expected);
    const bool layout = SameLayout(chip, expected);
    if (status && layout) return;
    g_counts.status += !status;
    g_counts.layout += !layout;
    if (g_counts.status + g_counts.layout <= kMostOtherLines) PrintAll(chip, expected);
}

void ReportPeripheralChecks() {
    if (g_counts.requests == 0) return;
    std::fprintf(stderr,
                 "peripherals: %" PRIu64
                 " requests checked against the chip: status differs in "
                 "%" PRIu64 ", the controller data's layout in %" PRIu64 ", buttons in %" PRIu64
                 "\n",
                 g_counts.requests, g_counts.status, g_counts.layout, g_counts.buttons);
}

}  // namespace trevask::shared
