#include "common/pictures/png.h"

#include <gtest/gtest.h>

#include "runtime/bytes.h"

namespace {

// A cover of some megabytes could take all of the memory.
TEST(Png, UnpacksNoMoreThanThePictureNeeds) {
    constexpr int kSide = 1000;
    std::vector<uint8_t> png =
        port::EncodePng(std::vector<uint8_t>(3 * kSide * kSide), kSide, kSide);
    int width = 0, height = 0;
    EXPECT_EQ(port::DecodePng(png, width, height).size(), size_t{kSide} * kSide);
    trevask::Store32(&png[16], 1);
    trevask::Store32(&png[20], 1);
    EXPECT_TRUE(port::DecodePng(png, width, height).empty());
    EXPECT_EQ(width, 0);
}

}  // namespace
