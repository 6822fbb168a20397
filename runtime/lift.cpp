#include "runtime/lift.h"

#include <algorithm>
#include <cinttypes>
#include <cstdio>
#include <map>
#include <span>
#include <string>

#include "common/files.h"
#include "common/text.h"
#include "runtime/guest.h"

namespace trevask {
namespace {

constexpr size_t kFingerprintDigits = 16;

std::deque<Lift> g_lifts;
std::map<std::string, uint64_t, std::less<>> g_fingerprints;

}  // namespace

void SetFingerprints(std::string_view table) {
    g_fingerprints.clear();
    for (const std::string_view line : ostrel::Lines(table)) {
        const size_t equals = line.find('=');
        if (line.starts_with('#') || equals == std::string_view::npos) continue;
        const std::string_view digits = ostrel::Trim(line.substr(equals + 1));
        const auto fingerprint = ostrel::HexNumber(digits);
        if (!fingerprint || digits.size() != kFingerprintDigits) continue;
        g_fingerprints.insert_or_assign(std::string(ostrel::Trim(line.substr(0, equals))),
                                        *fingerprint);
    }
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
        const auto known = g_fingerprints.find(std::string_view(lift.name));
        if (lift.fingerprint == kInTable && known != g_fingerprints.end()) {
            lift.fingerprint = known->second;
        }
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
