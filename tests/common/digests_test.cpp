#include "common/digests.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <numeric>
#include <string>

#include "common/text.h"

namespace ostrel {
namespace {

using Digester = std::string (*)(std::span<const uint8_t> bytes);

template <typename Kind>
std::string InPieces(std::span<const uint8_t> bytes) {
    Digest<Kind> digest;
    for (size_t length = 1; !bytes.empty(); length = length * 5 % 97) {
        const size_t count = std::min(length, bytes.size());
        digest.Add(bytes.first(count));
        bytes = bytes.subspan(count);
    }
    return HexDigits(digest.Finish());
}

template <typename Kind>
std::string Keyed(std::span<const uint8_t> key) {
    return HexDigits(Hmac<Kind>(key, BytesOf("what do ya want for nothing?")));
}

// The texts of the first `count` lengths, each byte its own position.
std::string OfLengths(Digester digester, size_t count) {
    std::vector<uint8_t> bytes(count);
    std::iota(bytes.begin(), bytes.end(), 0);
    std::string digests;
    for (size_t length = 0; length < count; ++length) {
        digests += digester(std::span(bytes).first(length));
    }
    return HexDigits(DigestOf<Sha1>(BytesOf(digests)));
}

TEST(Digests, GiveThePublishedValues) {
    const std::string_view abc = "abc";
    EXPECT_EQ(HexDigits(DigestOf<Md5>(BytesOf(""))), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(HexDigits(DigestOf<Md5>(BytesOf(abc))), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(HexDigits(DigestOf<Sha1>(BytesOf(abc))), "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_EQ(HexDigits(DigestOf<Sha256>(BytesOf(abc))),
              "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(Keyed<Sha1>(BytesOf("Jefe")), "effcdf6ae5eb2fa2d27416d5f184df9c259a7c79");
}

TEST(Digests, HoldForEveryLengthAroundABlock) {
    constexpr size_t kCount = 131;
    // Made with Python's hashlib and hmac.
    EXPECT_EQ(OfLengths(InPieces<Md5>, kCount), "4e591df1f4c6fe4bb3efb0949c3811afe4104292");
    EXPECT_EQ(OfLengths(InPieces<Sha1>, kCount), "fa8b9c8693f02381bc99baabdaf1487d0ad7c92c");
    EXPECT_EQ(OfLengths(InPieces<Sha256>, kCount), "2ae82cbf9de56e59be6ea2031a86e547ec3d05f0");
    EXPECT_EQ(OfLengths(Keyed<Sha1>, kCount), "a6ed5900309e0e1e0827d04602d288da63255bbc");
    EXPECT_EQ(OfLengths(Keyed<Sha256>, kCount), "05d1637514e6b8cc301a25db87b6e6e58af518f8");
}

}  // namespace
}  // namespace ostrel
