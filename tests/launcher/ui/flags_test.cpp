#include "launcher/resources/flags.h"

#include <algorithm>
#include <gtest/gtest.h>

#include "common/translation_tables.h"
#include "tests/support/launcher_screen.h"

namespace launcher::flags {
namespace {

TEST(Flags, CountriesAreFoundByTheirCodes) {
    ASSERT_EQ(countries().size(), 249u);
    EXPECT_TRUE(std::ranges::is_sorted(
        countries(), {}, [](const Country& country) { return std::string_view(country.code); }));
    for (const char* const code : {"de", "De", "DE"}) EXPECT_EQ(known(code), "DE");
    EXPECT_STREQ(countries()[static_cast<size_t>(find("jp"))].name, "Japan");
    for (const char* const code : {"XX", "D", "DEU", "", "D\xA5"})
        EXPECT_EQ(known(code), "") << code;
}

TEST(Flags, EveryCountryHasItsNameInAllLanguages) {
    EXPECT_TRUE(
        std::ranges::equal(countries(), ostrel::i18n::kCountryNames,
                           [](const Country& country, const ostrel::i18n::Translation& name) {
                               return std::string_view(country.name) == name.english;
                           }));
}

TEST(Flags, AreDrawnAsHighAsAsked) {
    support::PlayKeys("", [](support::Screen& screen) {
        SDL_Renderer* const renderer = SDL_GetRenderer(screen.window);
        EXPECT_FALSE(draw(nullptr, "de", 14));
        EXPECT_FALSE(draw(renderer, "xx", 14));
        ASSERT_TRUE(draw(renderer, "de", 14));
        EXPECT_EQ(ImGui::GetItemRectSize().y, 14);
        EXPECT_NEAR(ImGui::GetItemRectSize().x, 18.67f, 0.01f);
    });
}

}  // namespace
}  // namespace launcher::flags
