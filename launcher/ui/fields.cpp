#include "launcher/ui/fields.h"

#include <cmath>
#include <imgui_internal.h>

#include "common/translation.h"
#include "launcher/ui/animation.h"
#include "launcher/ui/focus.h"
#include "launcher/ui/marks.h"
#include "launcher/ui/theme.h"

namespace ui {
namespace {

constexpr float kRounding = 10;

// The room beside the text, in logical units.
struct Margins {
    float left, right;
};

void DrawMagnifier(const ImRect& box) {
    const ImU32 colour = palette().muted;
    const ImVec2 centre(box.Min.x + px(19), box.GetCenter().y - px(1));
    const auto along = [centre](float length) { return centre + ImVec2(px(length), px(length)); };
    ImDrawList* const list = ImGui::GetWindowDrawList();
    list->AddCircle(centre, px(5), colour, 0, px(1.6f));
    list->AddLine(along(3.6f), along(7.5f), colour, px(1.8f));
}

// Dear ImGui takes the gamepad's cancel button for Escape, which would change the text.
void EndByGamepad(ImGuiID id) {
    if (ImGui::GetActiveID() == id && ImGui::IsKeyPressed(cancel_key(), false)) {
        ImGui::ClearActiveID();
    }
}

// Dear ImGui's input over the whole box, so that a click anywhere starts it, with nothing to be
// seen of it but the text.
bool AddInput(const char* name, std::span<char> text, const char* hint, const ImRect& box,
              Margins margins, ImGuiInputTextFlags flags) {
    const ImRect visible(box.Min + ImVec2(px(margins.left), 0),
                         box.Max - ImVec2(px(margins.right), 0));
    push_font(Font::Regular, 14);
    const float above = std::round((box.GetHeight() - ImGui::GetFontSize()) / 2);
    ImGui::PushStyleVar(ImGuiStyleVar_FramePadding, {px(margins.left), above});
    for (const ImGuiCol place : {ImGuiCol_FrameBg, ImGuiCol_NavCursor}) {
        ImGui::PushStyleColor(place, 0);
    }
    ImGui::PushStyleColor(ImGuiCol_TextDisabled, palette().faint);
    ImGui::PushStyleColor(ImGuiCol_Text, palette().text);
    ImDrawList* const list = ImGui::GetWindowDrawList();
    list->PushClipRect(visible.Min, visible.Max, true);
    const bool changed =
        ImGui::InputTextEx(name, ostrel::i18n::Tr(hint), text.data(), static_cast<int>(text.size()),
                           {visible.Max.x - box.Min.x, box.GetHeight()}, flags);
    list->PopClipRect();
    ImGui::PopStyleColor(4);
    ImGui::PopStyleVar();
    pop_font();
    return changed;
}

bool AddClearCross(const ImRect& box, ImGuiID id) {
    const ImRect area({box.Max.x - px(34), box.Min.y}, box.Max);
    if (!ImGui::ItemAdd(area, id, nullptr, ImGuiItemFlags_NoNav)) return false;
    bool hovered = false, held = false;
    const bool pressed = ImGui::ButtonBehavior(area, id, &hovered, &held);
    if (hovered) ImGui::SetMouseCursor(ImGuiMouseCursor_Hand);
    cross_mark(area.GetCenter(), px(10), hovered ? palette().text : palette().muted);
    return pressed;
}

enum class Field { Plain, Search };

bool AddField(const char* name, std::span<char> text, const char* hint, float width, Field kind) {
    const bool search = kind == Field::Search;
    const ImVec2 corner = ImGui::GetCursorScreenPos();
    const ImRect box(corner, corner + ImVec2(px(width), px(36)));
    const ImGuiID id = ImGui::GetID(name);
    EndByGamepad(id);
    const bool lit = ImGui::GetActiveID() == id || ImGui::IsMouseHoveringRect(box.Min, box.Max);
    const ImU32 fill = mix(palette().field, palette().field_hover, animate(id + 1, lit, 22));
    ImGui::GetWindowDrawList()->AddRectFilled(box.Min, box.Max, fill, px(kRounding));
    if (search) DrawMagnifier(box);

    bool changed = AddInput(name, text, hint, box, search ? Margins{34, 36} : Margins{12, 12},
                            search ? ImGuiInputTextFlags_EscapeClearsAll : 0);
    if (take_focus_request()) focus_item();
    focus_ring(box, id, px(kRounding));

    const ImGuiLastItemData input = GImGui->LastItemData;
    if (search && text[0] != '\0' && AddClearCross(box, id + 2)) {
        text[0] = '\0';
        changed = true;
    }
    GImGui->LastItemData = input;
    ImGui::SetCursorScreenPos(corner);
    ImGui::ItemSize(box);
    return changed;
}

}  // namespace

bool text_field(const char* id, std::span<char> text, const char* hint, float width) {
    return AddField(id, text, hint, width, Field::Plain);
}

bool search_box(const char* id, std::span<char> text, const char* hint, float width) {
    return AddField(id, text, hint, width, Field::Search);
}

}  // namespace ui
