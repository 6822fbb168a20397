// A disc whose program has stand-ins for a game's libraries, each at its place in the game. It
// loads DATA.BIN and then reads the pads once a frame.
#pragma once

#include <algorithm>
#include <filesystem>
#include <random>
#include <vector>

#include "common/files.h"
#include "tests/support/disc_writer.h"

namespace support {

inline std::vector<uint8_t> LibraryDiscData() {
    std::vector<uint8_t> data(37 * 2048 + 77);
    std::mt19937 random(1);
    std::ranges::generate(data, [&] { return static_cast<uint8_t>(random()); });
    return data;
}

// False when the cross tools are missing.
inline bool WriteLibraryDisc(const std::filesystem::path& path) {
    const auto program = ostrel::ReadFile(KORVANE_GUEST_DIR "/game_library.bin");
    if (!program) return false;
    Disc disc;
    disc.bootArea = PlainBootArea();
    disc.files.push_back({"START.BIN", *program});
    disc.files.push_back({"DATA.BIN", LibraryDiscData()});
    return WriteIso(disc, path);
}

}  // namespace support
