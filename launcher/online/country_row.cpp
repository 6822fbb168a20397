#include "launcher/online/country_row.h"

#include <algorithm>

#include "common/translation.h"
#include "launcher/app/app.h"
#include "launcher/core/change_settings.h"
#include "launcher/core/language.h"
#include "launcher/resources/flags.h"
#include "launcher/ui/dropdown.h"
#include "launcher/ui/theme.h"

namespace launcher {

using ui::px;

void CountryRow::sort(const std::string& chosen_language) {
    if (!names.empty() && language == chosen_language) return;
    language = chosen_language;
    std::vector<flags::Country> countries(flags::countries().begin(), flags::countries().end());
    std::ranges::sort(countries, {}, [](const flags::Country& country) {
        return std::string_view(ostrel::i18n::Tr(country.name));
    });
    names = {"Not shown"};
    codes = {""};
    for (const flags::Country& country : countries) {
        names.emplace_back(country.name);
        codes.emplace_back(country.code);
    }
}

bool CountryRow::draw(App& app, ui::Card& card) {
    sort(launcher::chosen_language(app.ini));
    const std::string code = flags::known(app.ini.get("online", "country"));
    auto chosen = static_cast<int>(std::ranges::find(codes, code) - codes.begin());
    bool changed = false;
    card.row({.title = "Your country",
              .text = "Shown with your name, as a flag, to the others in the waiting room. Only if "
                      "you choose one: nothing works it out.",
              .width = 306},
             [&] {
                 const ImVec2 corner = ImGui::GetCursorScreenPos();
                 ImGui::SetCursorScreenPos(corner + ImVec2(0, px(7)));
                 flags::draw(SDL_GetRenderer(app.window), code, 22);
                 ImGui::SetCursorScreenPos(corner + ImVec2(px(46), 0));
                 changed = ui::dropdown("##online_country", names, chosen, 260);
             });
    if (changed) {
        change_setting(app.ini, "online", "country", codes[static_cast<size_t>(chosen)]);
    }
    return changed;
}

}  // namespace launcher
