#include "launcher/ui/list_search.h"

#include <gtest/gtest.h>

#include "common/translation.h"

namespace ui {
namespace {

using Places = std::vector<int>;

TEST(ListSearch, FindsEntriesByWordsAndInitials) {
    const std::vector<std::string> entries = {"Night Racer II", "Space Pilot 3D", "Big Castle IV",
                                              "Corrida à Noite"};
    const struct {
        const char* query;
        Places found;
    } cases[] = {
        {"nr2", {0}},       {"racer", {0}},   {"night-racer", {0}}, {"racer NIGHT", {0}},
        {"sp3d", {1}},      {"bc4", {2}},     {"à noite", {3}},     {"?! -", {0, 1, 2, 3}},
        {"", {0, 1, 2, 3}}, {"racer 3d", {}}, {"ig", {0, 2}},
    };
    for (const auto& [query, found] : cases)
        EXPECT_EQ(find_entries(entries, query), found) << query;
}

TEST(ListSearch, FindsATranslatedEntryInBothLanguages) {
    ostrel::i18n::SetLanguage("es");
    const std::vector<std::string> entries = {"Save state", "Load state"};
    EXPECT_EQ(find_entries(entries, "guardar"), Places{0});
    EXPECT_EQ(find_entries(entries, "ls"), Places{1});
    ostrel::i18n::SetLanguage("en");
}

}  // namespace
}  // namespace ui
