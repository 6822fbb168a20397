#include "port/window/screen/resize.h"

#include <gtest/gtest.h>

namespace {

using Picture = std::vector<uint32_t>;

TEST(Resize, EnlargesWithHardEdgesAndLosesNoStroke) {
    EXPECT_EQ(port::Resize({1, 2, 3, 4}, 2, 2, 4, 3),
              (Picture{1, 1, 2, 2, 1, 1, 2, 2, 3, 3, 4, 4}));
    // A white column, wherever it stands, narrower by a quarter and twice as high.
    constexpr uint32_t kBlack = 0xFF000000, kWhite = 0xFFFFFFFF, kGrey = 0xFF7F7F7F;
    for (size_t column = 0; column < 4; ++column) {
        Picture line(4, kBlack);
        line[column] = kWhite;
        Picture expected(3, kBlack);
        expected[column < 2 ? column : 2] = column < 2 ? kWhite : kGrey;
        expected.insert(expected.end(), expected.begin(), expected.begin() + 3);
        EXPECT_EQ(port::Resize(line, 4, 1, 3, 2), expected) << column;
    }
}

}  // namespace
