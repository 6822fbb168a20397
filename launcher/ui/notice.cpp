#include "launcher/ui/notice.h"

#include <algorithm>
#include <cmath>
#include <imgui_internal.h>

#include "launcher/ui/animation.h"
#include "launcher/ui/text.h"
#include "launcher/ui/theme.h"

namespace ui {
namespace {

ImGuiID KeyOf(const std::string& id) { return ImHashStr(id.c_str()); }

}  // namespace

void hide_notice(const std::string& id) { set_value(KeyOf(id), 0); }

float notice_strip(const Notice& notice, float width, const std::function<void(ImVec2)>& buttons) {
    constexpr float kTitle = 16, kText = 12.5f;
    const ImVec2 corner = ImGui::GetCursorScreenPos();
    const ImVec2 buttonSize(px(notice.buttons.x), px(notice.buttons.y));
    const float inset = px(notice.beside ? 24 : 16);
    const float wrap = width - 2 * inset - (notice.beside ? buttonSize.x + px(24) : 0);

    const float title = text_size(notice.title.c_str(), Font::Semibold, kTitle, wrap).y;
    float block = title;
    if (!notice.text.empty()) {
        block += px(2) + text_size(notice.text.c_str(), Font::Regular, kText, wrap).y;
    }
    const float content =
        notice.beside ? std::max({buttonSize.y, px(36), block}) : block + px(10) + buttonSize.y;
    const float height = std::round(content + px(22));
    const float shown = std::round(height * animate(KeyOf(notice.id), 1, 10));
    const float top = corner.y - (height - shown);

    ImGui::PushClipRect(corner, corner + ImVec2(width, shown), true);
    ImGui::GetWindowDrawList()->AddRectFilled({corner.x, top}, {corner.x + width, top + height},
                                              notice_color());
    const float above = notice.beside ? std::round((height - block) / 2) : px(11);
    ImGui::SetCursorScreenPos({corner.x + inset, top + above});
    text(notice.title.c_str(), Font::Semibold, kTitle, notice_ink(), wrap);
    if (!notice.text.empty()) {
        ImGui::SetCursorScreenPos({corner.x + inset, top + above + title + px(2)});
        text(notice.text.c_str(), Font::Regular, kText, notice_ink(), wrap);
    }
    ImGui::PushID(notice.id.c_str());
    buttons(notice.beside ? ImVec2(corner.x + width - inset - buttonSize.x,
                                   top + std::round((height - buttonSize.y) / 2))
                          : ImVec2(corner.x + inset, top + px(11) + block + px(10)));
    ImGui::PopID();
    ImGui::PopClipRect();
    ImGui::SetCursorScreenPos(corner);
    return shown;
}

}  // namespace ui
