// Digests of byte strings, by their standards: MD5 (RFC 1321), SHA-1 and SHA-256 (FIPS 180-4), and
// the keyed digest over any of them (RFC 2104).
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

namespace ostrel {

struct Md5 {
    static constexpr size_t kLength = 16;
};
struct Sha1 {
    static constexpr size_t kLength = 20;
};
struct Sha256 {
    static constexpr size_t kLength = 32;
};

// The digest of bytes that come in pieces.
template <typename Kind>
class Digest {
  public:
    using Value = std::array<uint8_t, Kind::kLength>;

    Digest();
    void Add(std::span<const uint8_t> bytes);
    // Once, after the last piece.
    Value Finish();

  private:
    static constexpr size_t kBlockLength = 64;

    void Mix(const uint8_t* block);

    std::array<uint32_t, Kind::kLength / 4> state;
    std::array<uint8_t, kBlockLength> pending;  // The block that isn't whole yet.
    uint64_t length = 0;
};

template <typename Kind>
typename Digest<Kind>::Value DigestOf(std::span<const uint8_t> bytes);

template <typename Kind>
typename Digest<Kind>::Value Hmac(std::span<const uint8_t> key, std::span<const uint8_t> message);

}  // namespace ostrel
