#include "port/core/movie.h"

#include <cinttypes>
#include <cstdio>

#include "common/files.h"

namespace port {

bool Movie::Load(const std::string& path) {
    std::FILE* file = std::fopen(path.c_str(), "r");
    if (file == nullptr) return false;
    char line[256];
    while (std::fgets(line, sizeof line, file) != nullptr) {
        if (line[0] == '#') continue;
        uint64_t frame = 0;
        uint32_t pad1 = 0, pad2 = 0;
        if (std::sscanf(line, "%" SCNu64 " %x %x", &frame, &pad1, &pad2) < 2) continue;
        entries[frame] = {static_cast<uint16_t>(pad1), static_cast<uint16_t>(pad2)};
    }
    const bool good = std::ferror(file) == 0;
    std::fclose(file);
    return good;
}

bool Movie::Save(const std::string& path) const {
    std::string text = "# trevask input movie: frame pad1 pad2 (pressed bits, hex)\n";
    for (const auto& [frame, pads] : entries) {
        char line[40];
        std::snprintf(line, sizeof line, "%" PRIu64 " %04x %04x\n", frame, pads[0], pads[1]);
        text += line;
    }
    return ostrel::ReplaceFile(path, text);
}

const Movie::Pads* Movie::At(uint64_t frame) const {
    const auto entry = entries.find(frame);
    return entry == entries.end() ? nullptr : &entry->second;
}

uint32_t Movie::InEffect(uint64_t frame) const {
    auto after = entries.upper_bound(frame);
    if (after == entries.begin()) return 0;
    const Pads& pads = std::prev(after)->second;
    return pads[0] | static_cast<uint32_t>(pads[1]) << 16;
}

}  // namespace port
