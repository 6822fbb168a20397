#include "launcher/ui/dropdown.h"

#include <algorithm>
#include <imgui_internal.h>

#include "launcher/ui/animation.h"
#include "launcher/ui/fields.h"
#include "launcher/ui/focus.h"
#include "launcher/ui/list_search.h"
#include "launcher/ui/marks.h"
#include "launcher/ui/rows.h"
#include "launcher/ui/text.h"
#include "launcher/ui/theme.h"

namespace ui {
namespace {

using Entries = std::vector<std::string>;

constexpr size_t kLongestPlainList = 12;
constexpr const char* kSearchId = "##dropdown-search";

// Only one list is open at a time.
char query[64];
bool focusSearch = false;

struct Popup {
    bool searchable;
    float rowHeight;
    float searchHeight;
    ImVec2 position, pivot;
    float width, maxHeight;
    float scrollBar;  // The width of the one beside the rows.
};

// Below the box, or above it where there is more room and the list needs it.
Popup PlacePopup(const ImRect& box, size_t count) {
    const float spacing = ImGui::GetStyle().ItemSpacing.y, margin = px(6);
    Popup popup;
    popup.searchable = count > kLongestPlainList;
    popup.rowHeight = px(34) + spacing;
    popup.searchHeight = popup.searchable ? px(36) + spacing + px(6) : 0;
    const float cap = px(popup.searchable ? 420 : 320);
    const float content = static_cast<float>(count) * popup.rowHeight + px(12) + popup.searchHeight;
    const float wanted = std::min(content, cap);

    const ImGuiViewport& screen = *ImGui::GetMainViewport();
    const ImRect work(screen.WorkPos, screen.WorkPos + screen.WorkSize);
    const float below = work.Max.y - (box.Max.y + margin), above = box.Min.y - margin - work.Min.y;
    const bool up = below < wanted && below < above;
    popup.position = {box.Min.x, up ? box.Min.y - margin : box.Max.y + margin};
    popup.pivot = {0, up ? 1.0f : 0.0f};
    popup.maxHeight = std::min(std::max(up ? above : below, px(120)), cap);
    const bool scrolls = popup.searchable || content > popup.maxHeight;
    popup.scrollBar = scrolls ? ImGui::GetStyle().ScrollbarSize : 0;
    popup.width = box.GetWidth();
    if (popup.searchable) {
        const float room = work.Max.x - box.Min.x - margin;
        popup.width = std::max(std::min(std::max(px(380), popup.width), room), popup.width);
    }
    return popup;
}

// Whether Enter was pressed in it.
bool AddSearch(const Popup& popup) {
    const bool entered = ImGui::GetActiveID() == ImGui::GetID(kSearchId) &&
                         (ImGui::IsKeyPressed(ImGuiKey_Enter, false) ||
                          ImGui::IsKeyPressed(ImGuiKey_KeypadEnter, false));
    if (focusSearch) ImGui::SetKeyboardFocusHere();
    focusSearch = false;
    search_box(kSearchId, query, "Search", (popup.width - px(12)) / scale());
    gap(6);
    return entered;
}

// The row pressed, or -1.
int AddRows(const Popup& popup, const Entries& entries, const std::vector<int>& matching,
            int chosen) {
    if (matching.empty()) {
        gap(4);
        ImGui::SetCursorPosX(ImGui::GetCursorPosX() + px(12));
        text("No match", Font::Regular, 14, palette().muted);
        return -1;
    }
    const float width = (popup.width - px(12) - popup.scrollBar) / scale();
    int picked = -1;
    for (const int i : matching) {
        ImGui::PushID(i);
        if (list_item(entries[static_cast<size_t>(i)].c_str(), i == chosen, width)) picked = i;
        ImGui::PopID();
        if (i != chosen) continue;
        ImGui::SetItemDefaultFocus();
        if (popup.searchable && ImGui::IsWindowAppearing()) ImGui::SetScrollHereY(0.5f);
    }
    return picked;
}

// The content fades in from under a cover of the popup's own colour.
void CoverWindow(float opacity) {
    if (opacity <= 0) return;
    const ImRect window = ImGui::GetCurrentWindow()->Rect();
    ImDrawList* const list = ImGui::GetWindowDrawList();
    list->PushClipRect(window.Min, window.Max);
    list->AddRectFilled(window.Min, window.Max, ImGui::GetColorU32(ImGuiCol_PopupBg, opacity),
                        ImGui::GetStyle().PopupRounding);
    list->PopClipRect();
}

int AddList(const Popup& popup, const Entries& entries, int chosen, float cover) {
    const bool entered = popup.searchable && AddSearch(popup);
    const std::vector<int> matching = find_entries(entries, query);
    if (entered && !matching.empty()) return matching.front();
    if (!popup.searchable) return AddRows(popup, entries, matching, chosen);

    // As high as all entries need, so that it stays while the player types.
    const float height = std::max(std::min(static_cast<float>(entries.size()) * popup.rowHeight,
                                           popup.maxHeight - px(12) - popup.searchHeight),
                                  popup.rowHeight);
    ImGui::BeginChild("##dropdown-list", {popup.width - px(12), height},
                      ImGuiChildFlags_NavFlattened);
    const int picked = AddRows(popup, entries, matching, chosen);
    CoverWindow(cover);
    ImGui::EndChild();
    return picked;
}

int AddPopup(const ImRect& box, ImGuiID id, ImGuiID fadeId, const Entries& entries, int chosen) {
    const Popup popup = PlacePopup(box, entries.size());
    ImGui::SetNextWindowPos(popup.position, ImGuiCond_Always, popup.pivot);
    ImGui::SetNextWindowSizeConstraints({popup.width, 0}, {popup.width, popup.maxHeight});
    const float cover = 1 - ease_out(animate(fadeId, 1, 20));
    ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, {px(6), px(6)});
    const bool open = ImGui::BeginPopupEx(
        id, ImGuiWindowFlags_NoTitleBar | ImGuiWindowFlags_NoMove |
                ImGuiWindowFlags_AlwaysAutoResize | ImGuiWindowFlags_NoSavedSettings);
    ImGui::PopStyleVar();
    if (!open) return -1;
    const int picked = AddList(popup, entries, chosen, cover);
    CoverWindow(cover);
    if (picked >= 0) ImGui::CloseCurrentPopup();
    ImGui::EndPopup();
    return picked;
}

void DrawBox(const ImRect& box, const char* label, float hover) {
    const Palette& look = palette();
    ImGui::GetWindowDrawList()->AddRectFilled(box.Min, box.Max,
                                              mix(look.field, look.field_hover, hover), px(10));
    const std::string fitting = fit_end(label, Font::Regular, 14, box.GetWidth() - px(14 + 30));
    draw_line(box, box.Min.x + px(14), fitting.c_str(), Font::Regular, 14, look.text);
    chevron({box.Max.x - px(18), box.GetCenter().y}, px(8), look.muted, true);
}

}  // namespace

bool dropdown(const char* name, const Entries& entries, int& chosen, float width) {
    const ImVec2 corner = ImGui::GetCursorScreenPos();
    const ImRect box(corner, corner + ImVec2(px(width), px(36)));
    const ImGuiID id = ImGui::GetID(name), popupId = id + 7, fadeId = id + 8;
    const Press press = press_item(box, id);
    const bool open = ImGui::IsPopupOpen(popupId, 0);
    const bool exists = chosen >= 0 && static_cast<size_t>(chosen) < entries.size();
    DrawBox(box, exists ? entries[static_cast<size_t>(chosen)].c_str() : "",
            animate(id + 1, press.hovered || open ? 1 : 0, 22));
    focus_ring(box, id, px(10));

    if (press.pressed) {
        ImGui::OpenPopupEx(popupId);
        set_value(fadeId, 0);
        query[0] = '\0';
        focusSearch = entries.size() > kLongestPlainList && !gamepad_in_use();
    }
    const int picked = AddPopup(box, popupId, fadeId, entries, chosen);
    if (picked < 0) return false;
    chosen = picked;
    return true;
}

}  // namespace ui
