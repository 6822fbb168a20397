#include "launcher/pages/features_page.h"

#include <algorithm>
#include <iterator>

#include "common/feature_settings.h"
#include "common/translation.h"
#include "launcher/app/app.h"
#include "launcher/app/game_settings.h"
#include "launcher/ui/dropdown.h"
#include "launcher/ui/text.h"

namespace launcher {
namespace {

using ostrel::i18n::Tr, ostrel::i18n::TrFormat;
using ui::Font;

void DrawPresets(Slot& slot) {
    constexpr const char* kPresets[] = {"pure", "enhanced", "custom"};
    const auto current = std::ranges::find(kPresets, ostrel::Preset(slot.settings));
    int chosen = current == std::end(kPresets) ? 0 : static_cast<int>(current - kPresets);
    const std::vector<std::string> labels = {
        TrFormat("Pure: as {}", {Tr(slot.description().pure_phrase)}), "Enhanced: recommended",
        "Custom"};
    if (ui::dropdown("##preset", labels, chosen, 280)) set_preset(slot, kPresets[chosen]);
    ui::gap(26);
}

std::vector<FeatureRow> ShownRows(const Slot& slot) {
    const std::vector<int> values = ostrel::FeatureValues(slot.settings, slot.features);
    std::vector<FeatureRow> rows;
    for (size_t i = 0; i < slot.features.size(); ++i) {
        if (feature_shown(slot, i)) rows.push_back({&slot.features[i], values[i], i});
    }
    return rows;
}

}  // namespace

const char* FeaturesPage::title() const { return app.description.settings_title; }

void FeaturesPage::draw(float width) {
    Slot& slot = *app.slots.front();
    const ui::Palette& look = ui::palette();
    ui::text(title(), Font::Semibold, 28, look.text);
    ui::gap(8);
    ui::text(TrFormat("Where every game starts: Pure plays it exactly as it was {}, Enhanced with "
                      "the improvements. Everything else is in the game's own menu (Esc, or the "
                      "menu button), where it can be tried on the picture; what you change there "
                      "stays that way for that game.",
                      {Tr(app.description.pure_phrase)})
                 .c_str(),
             Font::Regular, 15, look.muted, std::min(ui::px(620), width));
    ui::gap(26);
    if (!slot.features_error.empty()) {
        return ui::text(slot.features_error.c_str(), Font::Regular, 14, look.error, width);
    }
    app.feature_rows.draw_search(width);
    ui::gap(20);
    // Without the list a preset couldn't clear what was chosen before.
    if (app.description.presets && !slot.features.empty()) DrawPresets(slot);
    app.feature_rows.draw_found(ShownRows(slot), actions_on(slot), width);
}

}  // namespace launcher
