#include "launcher/core/language.h"

#include <SDL3/SDL_locale.h>
#include <SDL3/SDL_stdinc.h>
#include <memory>

#include "common/environment.h"
#include "common/translation.h"

namespace launcher {
namespace {

using ostrel::i18n::LanguageFromLocale;

void AddVariable(const char* name, std::vector<std::string>& candidates) {
    const std::string value = ostrel::EnvironmentValue(name);
    if (!value.empty()) candidates.push_back(value);
}

void AddPreferredLocales(std::vector<std::string>& candidates) {
    int count = 0;
    const std::unique_ptr<SDL_Locale*, decltype(&SDL_free)> locales(SDL_GetPreferredLocales(&count),
                                                                    SDL_free);
    for (int i = 0; i < count; ++i) {
        const SDL_Locale& locale = *locales.get()[i];
        const std::string country = locale.country != nullptr ? locale.country : "";
        candidates.push_back(country.empty() ? locale.language : locale.language + ("-" + country));
    }
}

}  // namespace

std::string choose_language(const std::string& setting,
                            const std::vector<std::string>& candidates) {
    // "auto" names no language, so it leaves the choice to the candidates as an empty one does.
    std::string language = LanguageFromLocale(setting);
    for (size_t i = 0; language.empty() && i < candidates.size(); ++i) {
        language = LanguageFromLocale(candidates[i]);
    }
    return language.empty() ? "en" : language;
}

std::string chosen_language(const ostrel::Ini& ini) {
    std::vector<std::string> candidates;
    AddVariable("OSTREL_LANGUAGE", candidates);
    AddPreferredLocales(candidates);
    for (const char* name : {"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"}) {
        AddVariable(name, candidates);
    }
    return choose_language(ini.get("launcher", "language"), candidates);
}

void use_language(const ostrel::Ini& ini) { ostrel::i18n::SetLanguage(chosen_language(ini)); }

}  // namespace launcher
