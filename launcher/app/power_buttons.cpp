#include "launcher/app/power_buttons.h"

#include <utility>

#include "launcher/ui/focus.h"

namespace launcher {

bool PowerButtons::press(ImGuiID button, bool pressed) {
    if (pressed && armed(button)) {
        disarm();
        return true;
    }
    if (pressed) waiting = button;
    if (armed(button)) {
        attended |=
            pressed || ImGui::IsItemHovered() || (ImGui::IsItemFocused() && ui::focus_shown());
    }
    return false;
}

void PowerButtons::end_frame() {
    if (!std::exchange(attended, false)) disarm();
}

}  // namespace launcher
