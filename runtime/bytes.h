// Guest memory is held in the guest's byte order, most significant byte first. These loads and
// stores stand on every hot path of the machine, so they are inline.
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>

namespace trevask {

static_assert(std::endian::native == std::endian::little);

inline uint16_t Load16(const uint8_t* bytes) {
    uint16_t value;
    std::memcpy(&value, bytes, sizeof value);
    return __builtin_bswap16(value);
}

inline uint32_t Load32(const uint8_t* bytes) {
    uint32_t value;
    std::memcpy(&value, bytes, sizeof value);
    return __builtin_bswap32(value);
}

inline void Store16(uint8_t* bytes, uint16_t value) {
    value = __builtin_bswap16(value);
    std::memcpy(bytes, &value, sizeof value);
}

inline void Store32(uint8_t* bytes, uint32_t value) {
    value = __builtin_bswap32(value);
    std::memcpy(bytes, &value, sizeof value);
}

}  // namespace trevask
