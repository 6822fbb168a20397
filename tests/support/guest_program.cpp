#include "tests/support/guest_program.h"

#include <cstdio>
#include <span>

#include "common/files.h"

namespace support {
namespace {

constexpr size_t kMaxSize = 0x100000;

uint32_t Big(std::span<const uint8_t> bytes, size_t offset, int count) {
    uint32_t value = 0;
    for (int i = 0; i < count; ++i) value = value << 8 | bytes[offset + i];
    return value;
}

}  // namespace

std::optional<GuestProgram> ReadGuestProgram(const std::filesystem::path& path) {
    const auto file = ostrel::ReadFile(path);
    constexpr uint32_t kMagic = 0x7F454C46, kClass32Big = 0x0102;
    if (!file || file->size() < 52 || file->size() > kMaxSize) return {};
    if (Big(*file, 0, 4) != kMagic || Big(*file, 4, 2) != kClass32Big) return {};

    GuestProgram program;
    program.entry = Big(*file, 24, 4);
    const uint32_t table = Big(*file, 28, 4), entrySize = Big(*file, 42, 2);
    for (uint32_t i = 0; i < Big(*file, 44, 2); ++i) {
        const size_t header = size_t{table} + i * size_t{entrySize};
        if (header + 32 > file->size()) return {};
        constexpr uint32_t kLoad = 1;
        if (Big(*file, header, 4) != kLoad) continue;
        const uint32_t offset = Big(*file, header + 4, 4), stored = Big(*file, header + 16, 4);
        const uint32_t size = Big(*file, header + 20, 4);
        if (size_t{offset} + stored > file->size() || size > kMaxSize || stored > size) return {};
        GuestProgram::Segment segment{Big(*file, header + 8, 4), {}};
        segment.bytes.assign(file->begin() + offset, file->begin() + offset + stored);
        segment.bytes.resize(size);
        program.segments.push_back(std::move(segment));
    }
    return program;
}

std::optional<std::string> OutputOf(const std::string& command) {
    std::FILE* pipe = popen(command.c_str(), "r");
    if (!pipe) return {};
    std::string output;
    char chunk[4096];
    while (const size_t count = std::fread(chunk, 1, sizeof chunk, pipe))
        output.append(chunk, count);
    if (pclose(pipe) != 0) return {};
    return output;
}

}  // namespace support
