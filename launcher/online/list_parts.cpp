#include "launcher/online/list_parts.h"

#include <string>

#include "common/translation.h"
#include "launcher/ui/marks.h"
#include "launcher/ui/text.h"

namespace launcher {

using ui::Font, ui::px;

bool live_label(const char* label, float width, int refresh, bool asking) {
    constexpr float kSize = 12.5f;
    const ui::Palette& look = ui::palette();
    const ImVec2 corner = ImGui::GetCursorScreenPos();
    const std::string text =
        refresh > 0 ? ostrel::i18n::TrFormat("Updates every {} seconds", {std::to_string(refresh)})
                    : "Refresh";
    const ImVec2 size = ui::text_size(text.c_str(), Font::Regular, kSize);
    ImGui::SetCursorScreenPos(corner + ImVec2(width - size.x - px(4), 0));
    bool wanted = false;
    if (refresh > 0) {
        ui::text(text.c_str(), Font::Regular, kSize, look.faint);
    } else {
        constexpr float kLinkMargin = 3;
        ImGui::SetCursorScreenPos(ImGui::GetCursorScreenPos() - ImVec2(0, px(kLinkMargin)));
        ImGui::PushID(label);
        wanted = ui::link("##refresh-lists", text.c_str(), kSize);
        ImGui::PopID();
    }
    if (asking) {
        ui::spinner(corner + ImVec2(width - size.x - px(16), size.y / 2), px(5), look.faint);
    }
    ImGui::SetCursorScreenPos(corner);
    ui::section_header(label);
    return wanted;
}

void empty_row(ui::Card& card, const char* text, bool spinner) {
    card.row({.title = text, .width = spinner ? 24.0f : 0, .height = 24}, [spinner] {
        if (!spinner) return;
        const ImVec2 corner = ImGui::GetCursorScreenPos();
        ui::spinner(corner + ImVec2(px(12), px(12)), px(7), ui::palette().muted);
    });
}

}  // namespace launcher
