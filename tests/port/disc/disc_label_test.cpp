#include "port/disc/disc_label.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <string_view>
#include <vector>

namespace {

TEST(DiscLabel, ReadsTheSameWhateverFillsItsFields) {
    using namespace std::string_view_literals;
    for (const char fill : {' ', '\0', '\t', '\x80'}) {
        std::vector<uint8_t> area(2048, static_cast<uint8_t>(fill));
        const auto put = [&area](size_t at, std::string_view text) {
            std::ranges::copy(text, area.begin() + static_cast<ptrdiff_t>(at));
        };
        put(0x00, "SEGA SEGASATURN ");
        put(0x20, "T-12345G");
        put(0x2A, "V1.002");
        put(0x40, "JU");
        put(0x60, "TOY  OF\0WORDS"sv);
        const port::DiscLabel label = port::ReadLabel(area);
        EXPECT_TRUE(label.saturn);
        EXPECT_EQ(label.product, "T-12345G");
        EXPECT_EQ(label.version, "V1.002");
        EXPECT_EQ(label.areas, "JU");
        EXPECT_EQ(label.title, "TOY  OF WORDS");
        area[15] = 'X';
        EXPECT_FALSE(port::ReadLabel(area).saturn);
    }
    EXPECT_FALSE(port::ReadLabel(std::vector<uint8_t>()).saturn);
}

}  // namespace
