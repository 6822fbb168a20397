#include "runtime/lift.h"

#include <algorithm>
#include <cinttypes>
#include <cstdio>
#include <span>
#include <string>
#include <vector>

#include "common/files.h"
#include "common/settings_file.h"
#include "common/text.h"
#include "runtime/guest.h"

namespace trevask {
namespace {

std::deque<Lift> g_lifts;
ostrel::Ini g_fingerprints("");

uint64_t FingerprintInTable(const char* name) {
    constexpr size_t kDigits = 16;
    const std::string digits = g_fingerprints.get("", name);
    return digits.size() == kDigits ? ostrel::HexNumber(digits).value_or(kInTable) : kInTable;
}

}  // namespace

void SetFingerprints(std::string_view table) {
    const std::vector<std::string_view> lines = ostrel::Lines(table);
    g_fingerprints.lines.assign(lines.begin(), lines.end());
}

bool WriteFingerprints(const std::filesystem::path& path) {
    std::string table =
        "# What the game's routines hash to, written from the memory of a running disc.\n";
    for (const Lift& lift : g_lifts) {
        const uint8_t* const code = Ram(lift.address);
        const auto isZero = [](uint8_t byte) { return byte == 0; };
        if (!code || std::all_of(code, code + lift.length, isZero)) continue;
        char fingerprint[32];
        std::snprintf(fingerprint, sizeof fingerprint, " = %016" PRIx64 "\n",
                      LiftHash(code, lift.length));
        table.append(lift.name).append(fingerprint);
    }
    return ostrel::ReplaceFile(path, table);
}

void RegisterLifts(const Lift* lifts, size_t count) {
    for (Lift lift : std::span(lifts, count)) {
        if (lift.fingerprint == kInTable) lift.fingerprint = FingerprintInTable(lift.name);
        g_lifts.push_back(lift);
    }
}

const std::deque<Lift>& RegisteredLifts() { return g_lifts; }

uint64_t LiftHash(const uint8_t* bytes, size_t count) {
    uint64_t hash = 0xCBF29CE484222325;
    for (size_t i = 0; i < count; ++i) hash = (hash ^ bytes[i]) * 0x100000001B3;
    return hash;
}

}  // namespace trevask
