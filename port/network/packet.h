// The bytes of a datagram, whoever sent it and whatever it says.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace port {

inline constexpr size_t kMostPacketBytes = 2048;
inline constexpr size_t kMostTextLetters = 600;

using Packet = std::vector<uint8_t>;
using PacketBytes = std::span<const uint8_t>;

// Printable ASCII alone, at most so many letters, without blanks at the ends. The letters of
// western Europe lose their accents.
std::string CleanText(std::string_view text, size_t most);

}  // namespace port
