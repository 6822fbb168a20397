#include "common/local_addresses.h"

#include <gtest/gtest.h>

namespace launcher {
namespace {

constexpr uint32_t ip(uint8_t a, uint8_t b, uint8_t c, uint8_t d) {
    return uint32_t{a} << 24 | b << 16 | c << 8 | d;
}

TEST(LocalAddresses, AreThoseThatOthersCanUseTheLikeliestFirst) {
    const std::vector<InterfaceAddress> system = {
        {"lo0", ip(127, 0, 0, 1)},      {"en0", ip(0, 0, 0, 0)},
        {"en0", ip(169, 254, 3, 4)},    {"en5", ip(100, 128, 0, 1)},
        {"ppp0", ip(100, 100, 1, 3)},   {"utun3", ip(100, 100, 1, 2)},
        {"en1", ip(172, 32, 0, 1)},     {"en0", ip(192, 168, 1, 20)},
        {"bridge100", ip(10, 1, 1, 1)}, {"docker0", ip(172, 17, 0, 1)},
        {"vmnet8", ip(172, 16, 9, 1)},  {"en2", ip(10, 0, 0, 7)},
        {"utun4", ip(192, 168, 1, 20)},
    };
    const LocalAddresses expected = {
        {"192.168.1.20", "home network"},
        {"10.0.0.7", "home network"},
        {"100.100.1.2", "Tailscale"},
        {"100.100.1.3", "VPN"},
        {"100.128.0.1", ""},
        {"172.32.0.1", ""},
    };
    EXPECT_EQ(label_addresses(system), expected);
}

}  // namespace
}  // namespace launcher
