#include "launcher/app/power_buttons.h"

#include <utility>

#include "launcher/app/app.h"
#include "launcher/ui/buttons.h"
#include "launcher/ui/focus.h"

namespace launcher {
namespace {

struct Label {
    const char *usual, *armed, *id;
};

Label LabelOf(Power request) {
    if (request == Power::Restart) return {"Restart", "Press again: restart", "###power_restart"};
    return {"Shut down", "Press again: shut down", "###power_shutdown"};
}

}  // namespace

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

bool power_button_armed(const App& app, Power request) {
    return app.power.armed(ImGui::GetID(LabelOf(request).id));
}

void power_button(App& app, Power request, float width) {
    const Label label = LabelOf(request);
    const ImGuiID id = ImGui::GetID(label.id);
    const std::string text =
        std::string(app.power.armed(id) ? label.armed : label.usual) + label.id;
    const bool pressed = ui::button(text.c_str(), ui::Kind::Danger, width);
    if (!app.power.press(id, pressed) || !app.interactive()) return;
    app.power.error.clear();
    power(request, app.power.error);
}

}  // namespace launcher
