#include "port/media/vorbis_comments.h"

#include <array>
#include <cstdint>
#include <fstream>
#include <string>
#include <string_view>

namespace port {
namespace {

// Pages cut the packets into segments; one shorter than 255 bytes ends its packet.
std::string SecondPacket(std::istream& file) {
    std::string packet;
    bool isSecond = false;
    std::array<char, 27> header;
    while (file.read(header.data(), header.size()) && header[0] == 'O') {
        std::array<char, 255> sizes;
        const auto segments = static_cast<uint8_t>(header.back());
        file.read(sizes.data(), segments);
        for (int i = 0; i < segments && file; ++i) {
            const auto size = static_cast<uint8_t>(sizes[i]);
            packet.resize(packet.size() + size);
            file.read(packet.data() + packet.size() - size, size);
            if (size == 255) continue;
            if (isSecond) return packet;
            isSecond = true;
            packet.clear();
        }
    }
    return {};
}

bool TakeNumber(std::string_view& rest, uint32_t& number) {
    if (rest.size() < 4) return false;
    number = 0;
    for (int i = 3; i >= 0; --i) number = number << 8 | static_cast<uint8_t>(rest[i]);
    rest.remove_prefix(4);
    return true;
}

bool TakeText(std::string_view& rest, std::string_view& text) {
    uint32_t length = 0;
    if (!TakeNumber(rest, length) || length > rest.size()) return false;
    text = rest.substr(0, length);
    rest.remove_prefix(length);
    return true;
}

}  // namespace

bool ReadVorbisComments(const std::filesystem::path& path, LoopTags& tags) {
    constexpr std::string_view kMark = "\3vorbis";
    std::ifstream file(path, std::ios::binary);
    const std::string packet = SecondPacket(file);
    if (!packet.starts_with(kMark)) return false;
    std::string_view rest = std::string_view(packet).substr(kMark.size());
    std::string_view text;  // The encoder's name, then the comments.
    uint32_t count = 0;
    if (!TakeText(rest, text) || !TakeNumber(rest, count)) return false;
    for (; count > 0; --count) {
        if (!TakeText(rest, text)) return false;
        tags.Read(text);
    }
    return true;
}

}  // namespace port
