#include "port/network/stun_message.h"

#include <gtest/gtest.h>

#include "common/digests.h"
#include "common/text.h"

namespace {

using namespace port;

Packet Bytes(std::string_view hex) {
    Packet bytes;
    for (const std::string_view pair : ostrel::Split(hex, ' '))
        bytes.push_back(static_cast<uint8_t>(*ostrel::HexNumber(pair)));
    return bytes;
}

// The sample messages of RFC 5769.
const Packet kRequest = Bytes(
    "00 01 00 60 21 12 a4 42 78 ad 34 33 c6 ad 72 c0 29 da 41 2e 00 06 00 12 e3 83 9e e3 83 88 e3 "
    "83 aa e3 83 83 e3 82 af e3 82 b9 00 00 00 15 00 1c 66 2f 2f 34 39 39 6b 39 35 34 64 36 4f 4c "
    "33 34 6f 4c 39 46 53 54 76 79 36 34 73 41 00 14 00 0b 65 78 61 6d 70 6c 65 2e 6f 72 67 00 00 "
    "08 00 14 f6 70 24 65 6d d6 4a 3e 02 b8 e0 71 2e 85 c9 a2 8c a8 96 66");
const Packet kResponse = Bytes(
    "01 01 00 3c 21 12 a4 42 b7 e7 a7 01 bc 34 d6 86 fa 87 df ae 80 22 00 0b 74 65 73 74 20 76 65 "
    "63 74 6f 72 20 00 20 00 08 00 01 a1 47 e1 12 a6 43 00 08 00 14 2b 91 f5 99 fd 9e 90 c3 8c 74 "
    "89 f9 2a f9 ba 53 f0 6b e7 d7 80 28 00 04 c0 7d 4c 96");

TEST(StunMessage, IsWrittenAndSignedAsPublished) {
    const std::string user = "マトリックス", realm = "example.org";
    const StunMessage sample = *StunMessage::Read(kRequest);
    StunWriter writer(StunType::Binding, sample.id);
    writer.AddAttribute(StunAttribute::UserName, user);
    writer.AddAttribute(StunAttribute::Nonce, "f//499k954d6OL34oL9FSTvy64sA");
    writer.AddAttribute(StunAttribute::Realm, realm);
    writer.AddIntegrity(
        ostrel::DigestOf<ostrel::Md5>(ostrel::BytesOf(user + ":" + realm + ":TheMatrIX")));
    EXPECT_EQ(writer.message, kRequest);

    constexpr size_t kUnsigned = 48;
    writer.message.assign(kResponse.begin(), kResponse.begin() + kUnsigned);
    writer.AddIntegrity(ostrel::BytesOf("VOkJxbRl1RmTxUk/WvJxBt"));
    writer.AddFingerprint();
    EXPECT_EQ(writer.message, kResponse);
}

TEST(StunMessage, IsReadAsPublished) {
    const StunMessage response = *StunMessage::Read(kResponse);
    EXPECT_EQ(response.type, SuccessOf(StunType::Binding));
    EXPECT_EQ(response.Address(StunAttribute::XorMappedAddress),
              NetAddress::OfIpv4(0xC0000201, 32853));
    EXPECT_EQ(response.ErrorCode(), 0);
    EXPECT_EQ(StunMessage::Read(kRequest)->Text(StunAttribute::Realm), "example.org");
}

TEST(StunMessage, IsRefusedWholeWhenAnyOfItIsWrong) {
    const std::pair<size_t, uint8_t> kDamages[] = {
        {0, 0x40}, {3, 0x3B}, {3, 0x40}, {4, 0}, {23, 0xFF}, {75, 8},
    };
    for (const auto& [place, value] : kDamages) {
        Packet damaged = kResponse;
        damaged[place] = value;
        EXPECT_FALSE(StunMessage::Read(damaged)) << place;
    }
    for (size_t length = 0; length < kResponse.size(); ++length)
        EXPECT_FALSE(StunMessage::Read(PacketBytes(kResponse).first(length))) << length;

    Packet ipv6 = kResponse;
    ipv6[41] = 2;
    EXPECT_FALSE(StunMessage::Read(ipv6)->Address(StunAttribute::XorMappedAddress));
}

}  // namespace
