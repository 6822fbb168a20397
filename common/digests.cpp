#include "common/digests.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace ostrel {
namespace {

template <typename Kind>
constexpr std::endian kByteOrder = std::endian::big;
template <>
constexpr std::endian kByteOrder<Md5> = std::endian::little;

template <typename Kind>
uint32_t LoadWord(const uint8_t* bytes) {
    if constexpr (kByteOrder<Kind> == std::endian::big) {
        return bytes[0] << 24 | bytes[1] << 16 | bytes[2] << 8 | bytes[3];
    } else {
        return bytes[3] << 24 | bytes[2] << 16 | bytes[1] << 8 | bytes[0];
    }
}

template <typename Kind>
void StoreNumber(std::span<uint8_t> bytes, uint64_t number) {
    for (size_t i = 0; i < bytes.size(); ++i, number >>= 8) {
        const bool lastFirst = kByteOrder<Kind> == std::endian::big;
        bytes[lastFirst ? bytes.size() - 1 - i : i] = static_cast<uint8_t>(number);
    }
}

constexpr std::array<uint32_t, 5> kFirstState = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476,
                                                 0xC3D2E1F0};

// The fractions of the first eight primes' square roots.
constexpr std::array<uint32_t, 8> kSha256FirstState = {
    0x6A09E667, 0xBB67AE85, 0x3C6EF372, 0xA54FF53A, 0x510E527F, 0x9B05688C, 0x1F83D9AB, 0x5BE0CD19,
};

// The fractions of the first 64 primes' cube roots.
constexpr std::array<uint32_t, 64> kSha256Constants = {
    0x428A2F98, 0x71374491, 0xB5C0FBCF, 0xE9B5DBA5, 0x3956C25B, 0x59F111F1, 0x923F82A4, 0xAB1C5ED5,
    0xD807AA98, 0x12835B01, 0x243185BE, 0x550C7DC3, 0x72BE5D74, 0x80DEB1FE, 0x9BDC06A7, 0xC19BF174,
    0xE49B69C1, 0xEFBE4786, 0x0FC19DC6, 0x240CA1CC, 0x2DE92C6F, 0x4A7484AA, 0x5CB0A9DC, 0x76F988DA,
    0x983E5152, 0xA831C66D, 0xB00327C8, 0xBF597FC7, 0xC6E00BF3, 0xD5A79147, 0x06CA6351, 0x14292967,
    0x27B70A85, 0x2E1B2138, 0x4D2C6DFC, 0x53380D13, 0x650A7354, 0x766A0ABB, 0x81C2C92E, 0x92722C85,
    0xA2BFE8A1, 0xA81A664B, 0xC24B8B70, 0xC76C51A3, 0xD192E819, 0xD6990624, 0xF40E3585, 0x106AA070,
    0x19A4C116, 0x1E376C08, 0x2748774C, 0x34B0BCB5, 0x391C0CB3, 0x4ED8AA4A, 0x5B9CCA4F, 0x682E6FF3,
    0x748F82EE, 0x78A5636F, 0x84C87814, 0x8CC70208, 0x90BEFFFA, 0xA4506CEB, 0xBEF9A3F7, 0xC67178F2,
};

// The sines of 1 to 64, without their signs.
constexpr std::array<uint32_t, 64> kMd5Constants = {
    0xD76AA478, 0xE8C7B756, 0x242070DB, 0xC1BDCEEE, 0xF57C0FAF, 0x4787C62A, 0xA8304613, 0xFD469501,
    0x698098D8, 0x8B44F7AF, 0xFFFF5BB1, 0x895CD7BE, 0x6B901122, 0xFD987193, 0xA679438E, 0x49B40821,
    0xF61E2562, 0xC040B340, 0x265E5A51, 0xE9B6C7AA, 0xD62F105D, 0x02441453, 0xD8A1E681, 0xE7D3FBC8,
    0x21E1CDE6, 0xC33707D6, 0xF4D50D87, 0x455A14ED, 0xA9E3E905, 0xFCEFA3F8, 0x676F02D9, 0x8D2A4C8A,
    0xFFFA3942, 0x8771F681, 0x6D9D6122, 0xFDE5380C, 0xA4BEEA44, 0x4BDECFA9, 0xF6BB4B60, 0xBEBFBC70,
    0x289B7EC6, 0xEAA127FA, 0xD4EF3085, 0x04881D05, 0xD9D4D039, 0xE6DB99E5, 0x1FA27CF8, 0xC4AC5665,
    0xF4292244, 0x432AFF97, 0xAB9423A7, 0xFC93A039, 0x655B59C3, 0x8F0CCC92, 0xFFEFF47D, 0x85845DD1,
    0x6FA87E4F, 0xFE2CE6E0, 0xA3014314, 0x4E0811A1, 0xF7537E82, 0xBD3AF235, 0x2AD7D2BB, 0xEB86D391,
};

}  // namespace

template <typename Kind>
Digest<Kind>::Digest() {
    if constexpr (std::is_same_v<Kind, Sha256>) {
        state = kSha256FirstState;
    } else {
        std::copy_n(kFirstState.begin(), state.size(), state.begin());
    }
}

template <>
void Digest<Md5>::Mix(const uint8_t* block) {
    constexpr int kTurns[4][4] = {
        {7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};
    std::array<uint32_t, 16> words;
    for (size_t i = 0; i < 16; ++i) words[i] = LoadWord<Md5>(block + 4 * i);

    auto [a, b, c, d] = state;
    for (size_t i = 0; i < 64; ++i) {
        uint32_t mixed = 0;
        size_t word = 0;
        switch (i / 16) {
            case 0: mixed = (b & c) | (~b & d), word = i; break;
            case 1: mixed = (d & b) | (~d & c), word = 5 * i + 1; break;
            case 2: mixed = b ^ c ^ d, word = 3 * i + 5; break;
            case 3: mixed = c ^ (b | ~d), word = 7 * i; break;
        }
        mixed += a + kMd5Constants[i] + words[word % 16];
        a = d;
        d = c;
        c = b;
        b += std::rotl(mixed, kTurns[i / 16][i % 4]);
    }
    state[0] += a;
    state[1] += b;
    state[2] += c;
    state[3] += d;
}

template <>
void Digest<Sha1>::Mix(const uint8_t* block) {
    std::array<uint32_t, 80> words;
    for (size_t i = 0; i < 16; ++i) words[i] = LoadWord<Sha1>(block + 4 * i);
    for (size_t i = 16; i < 80; ++i) {
        words[i] = std::rotl(words[i - 3] ^ words[i - 8] ^ words[i - 14] ^ words[i - 16], 1);
    }

    auto [a, b, c, d, e] = state;
    for (size_t i = 0; i < 80; ++i) {
        uint32_t mixed = 0;
        switch (i / 20) {
            case 0: mixed = ((b & c) | (~b & d)) + 0x5A827999; break;
            case 1: mixed = (b ^ c ^ d) + 0x6ED9EBA1; break;
            case 2: mixed = ((b & c) | (b & d) | (c & d)) + 0x8F1BBCDC; break;
            case 3: mixed = (b ^ c ^ d) + 0xCA62C1D6; break;
        }
        mixed += std::rotl(a, 5) + e + words[i];
        e = d;
        d = c;
        c = std::rotl(b, 30);
        b = a;
        a = mixed;
    }
    state[0] += a;
    state[1] += b;
    state[2] += c;
    state[3] += d;
    state[4] += e;
}

template <>
void Digest<Sha256>::Mix(const uint8_t* block) {
    std::array<uint32_t, 64> words;
    for (size_t i = 0; i < 16; ++i) words[i] = LoadWord<Sha256>(block + 4 * i);
    for (size_t i = 16; i < 64; ++i) {
        const uint32_t early = words[i - 15], late = words[i - 2];
        words[i] = words[i - 16] + words[i - 7] +
                   (std::rotr(early, 7) ^ std::rotr(early, 18) ^ early >> 3) +
                   (std::rotr(late, 17) ^ std::rotr(late, 19) ^ late >> 10);
    }

    auto [a, b, c, d, e, f, g, h] = state;
    for (size_t i = 0; i < 64; ++i) {
        const uint32_t first = h + (std::rotr(e, 6) ^ std::rotr(e, 11) ^ std::rotr(e, 25)) +
                               ((e & f) ^ (~e & g)) + kSha256Constants[i] + words[i];
        const uint32_t second =
            (std::rotr(a, 2) ^ std::rotr(a, 13) ^ std::rotr(a, 22)) + ((a & b) ^ (a & c) ^ (b & c));
        h = g;
        g = f;
        f = e;
        e = d + first;
        d = c;
        c = b;
        b = a;
        a = first + second;
    }
    const std::array<uint32_t, 8> mixed = {a, b, c, d, e, f, g, h};
    for (size_t i = 0; i < state.size(); ++i) state[i] += mixed[i];
}

template <typename Kind>
void Digest<Kind>::Add(std::span<const uint8_t> bytes) {
    while (!bytes.empty()) {
        const size_t filled = length % kBlockLength;
        const size_t count = std::min(bytes.size(), kBlockLength - filled);
        length += count;
        if (count == kBlockLength) {
            Mix(bytes.data());
        } else {
            std::memcpy(&pending[filled], bytes.data(), count);
            if (filled + count == kBlockLength) Mix(pending.data());
        }
        bytes = bytes.subspan(count);
    }
}

template <typename Kind>
typename Digest<Kind>::Value Digest<Kind>::Finish() {
    // A single set bit, zeros up to the last eight bytes of a block, and the length in bits.
    constexpr size_t kLengthAt = kBlockLength - 8;
    constexpr std::array<uint8_t, kBlockLength> kPadding = {0x80};
    std::array<uint8_t, 8> bitCount;
    StoreNumber<Kind>(bitCount, length * 8);
    Add(std::span(kPadding).first(1 + (kLengthAt - 1 - length) % kBlockLength));
    Add(bitCount);

    Value value;
    for (size_t i = 0; i < state.size(); ++i) {
        StoreNumber<Kind>(std::span(value).subspan(4 * i, 4), state[i]);
    }
    return value;
}

template <typename Kind>
typename Digest<Kind>::Value DigestOf(std::span<const uint8_t> bytes) {
    Digest<Kind> digest;
    digest.Add(bytes);
    return digest.Finish();
}

template <typename Kind>
typename Digest<Kind>::Value Hmac(std::span<const uint8_t> key, std::span<const uint8_t> message) {
    constexpr size_t kKeyLength = 64;
    typename Digest<Kind>::Value shortKey;
    if (key.size() > kKeyLength) {
        shortKey = DigestOf<Kind>(key);
        key = shortKey;
    }
    const auto begin = [key](uint8_t mask) {
        std::array<uint8_t, kKeyLength> block = {};
        std::ranges::copy(key, block.begin());
        for (uint8_t& byte : block) byte ^= mask;
        Digest<Kind> digest;
        digest.Add(block);
        return digest;
    };
    Digest<Kind> inner = begin(0x36), outer = begin(0x5C);
    inner.Add(message);
    outer.Add(inner.Finish());
    return outer.Finish();
}

template class Digest<Md5>;
template class Digest<Sha1>;
template class Digest<Sha256>;
template Digest<Md5>::Value DigestOf<Md5>(std::span<const uint8_t>);
template Digest<Sha1>::Value DigestOf<Sha1>(std::span<const uint8_t>);
template Digest<Sha256>::Value DigestOf<Sha256>(std::span<const uint8_t>);
template Digest<Sha1>::Value Hmac<Sha1>(std::span<const uint8_t>, std::span<const uint8_t>);
template Digest<Sha256>::Value Hmac<Sha256>(std::span<const uint8_t>, std::span<const uint8_t>);

}  // namespace ostrel
