#include "launcher/core/language.h"

#include <gtest/gtest.h>

#include "common/translation.h"

namespace launcher {
namespace {

TEST(Language, IsThePlayersChoiceThenTheFirstThatThereIs) {
    struct {
        const char* setting;
        std::vector<std::string> candidates;
        const char* language;
    } const cases[] = {
        {"", {}, "en"},
        {"es", {"en"}, "es"},
        {"auto", {"pt_PT.UTF-8", "en"}, "pt-BR"},
        {"", {"fr", "de_DE", "es_AR@latin", "en"}, "es"},
        {"de", {"fr"}, "en"},
        {"de", {"C", "es"}, "en"},
    };
    for (const auto& [setting, candidates, language] : cases) {
        EXPECT_EQ(choose_language(setting, candidates), language) << setting;
    }
}

TEST(Language, TheVariableGoesBeforeTheSystem) {
    ostrel::Ini ini("");
    setenv("LANG", "en_US.UTF-8", 1);
    setenv("OSTREL_LANGUAGE", "es", 1);
    use_language(ini);
    EXPECT_STREQ(ostrel::i18n::Tr("Resume"), "Continuar");
    ini.set("launcher", "language", "en");
    use_language(ini);
    EXPECT_STREQ(ostrel::i18n::Tr("Resume"), "Resume");
}

}  // namespace
}  // namespace launcher
