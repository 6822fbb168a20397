#include "launcher/ui/card.h"

#include <algorithm>
#include <cmath>

#include "launcher/ui/text.h"
#include "launcher/ui/theme.h"

namespace ui {
namespace {

constexpr float kMargin = 18, kRounding = 14;
constexpr int kBehind = 0, kInFront = 1;

// As it is, or translated.
void RowText(const Row& row, ImU32 colour, float wrap) {
    if (!row.as_is) return text(row.title.c_str(), Font::Regular, 14, colour, wrap);
    push_font(Font::Regular, 14);
    ImGui::PushStyleColor(ImGuiCol_Text, colour);
    ImGui::PushTextWrapPos(ImGui::GetCursorPosX() + wrap);
    ImGui::TextUnformatted(row.title.data(), row.title.data() + row.title.size());
    ImGui::PopTextWrapPos();
    ImGui::PopStyleColor();
    pop_font();
}

}  // namespace

void section_header(const char* text) { section_header(text, palette().muted); }

void section_header(const char* text, ImU32 colour) {
    ui::text(text, Font::Semibold, 12.5f, colour);
    gap(10);
}

RowSpace row_space(float width, float control_width) {
    constexpr float kGap = 24, kLeastText = 230;
    const float whole = width - 2 * px(kMargin);
    const float beside = whole - px(control_width) - px(kGap);
    if (control_width > 0 && beside < px(kLeastText)) return {whole, false};
    return {control_width > 0 ? beside : whole, true};
}

RowPlaces row_places(ImVec2 corner, float width, float text_bottom, ImVec2 control) {
    float bottom = text_bottom + px(14);
    if (row_space(width, control.x).beside) {
        // A single line of text is lower than a button with some room around it.
        bottom = std::max(bottom, corner.y + px(control.y) + 2 * px(10));
        const float y = std::round((bottom - corner.y - px(control.y)) / 2);
        return {{corner.x + width - px(kMargin) - px(control.x), corner.y + y}, bottom};
    }
    return {{corner.x + px(kMargin), bottom - px(2)}, bottom + px(control.y) + px(12)};
}

Card::Card(float width, bool highlighted)
    : width(width),
      highlighted(highlighted),
      start(ImGui::GetCursorScreenPos()),
      list(ImGui::GetWindowDrawList()) {
    layers.Split(list, 2);
    layers.SetCurrentChannel(list, kInFront);
}

Card::~Card() {
    const ImVec2 end(start.x + width, ImGui::GetCursorScreenPos().y);
    const Palette& look = palette();
    layers.SetCurrentChannel(list, kBehind);
    list->AddRectFilled(start, end, look.card, px(kRounding));
    if (highlighted) {
        list->AddRectFilled(start, end, look.accent_soft, px(kRounding));
        list->AddRect(start, end, look.accent, px(kRounding), 0, std::max(px(1.5f), 1.0f));
    }
    layers.Merge(list);
}

void Card::row(const Row& row, const std::function<void()>& control) {
    if (hasRows) divider();
    hasRows = true;
    const ImVec2 corner = ImGui::GetCursorScreenPos();
    const float wrap = row_space(width, row.width).text;
    const Palette& look = palette();

    ImGui::SetCursorScreenPos(corner + ImVec2(px(kMargin), px(14)));
    ImGui::BeginGroup();
    RowText(row, row.faint ? look.faint : look.text, wrap);
    if (!row.text.empty()) {
        gap(3);
        text(row.text.c_str(), Font::Regular, 12.5f, row.faint ? look.faint : look.muted, wrap);
    }
    ImGui::EndGroup();

    const RowPlaces places =
        row_places(corner, width, ImGui::GetItemRectMax().y, {row.width, row.height});
    ImGui::SetCursorScreenPos(places.control);
    ImGui::BeginGroup();
    control();
    ImGui::EndGroup();
    ImGui::SetCursorScreenPos({corner.x, places.bottom});
    ImGui::Dummy({width, 0});
}

void Card::divider() {
    const ImVec2 corner = ImGui::GetCursorScreenPos();
    const float thickness = std::max(std::floor(scale()), 1.0f);
    list->AddRectFilled(corner + ImVec2(px(kMargin), 0),
                        corner + ImVec2(width - px(kMargin), thickness), palette().line);
    ImGui::Dummy({width, thickness});
}

}  // namespace ui
