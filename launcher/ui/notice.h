// A strip of news under the window's top, which slides in.
#pragma once

#include <functional>
#include <imgui.h>
#include <string>

namespace ui {

struct Notice {
    std::string id;     // One whose value was set to 0 slides in; one that is new stands there.
    std::string title;  // Translated already, as is the text.
    std::string text;
    bool beside;     // The buttons stand at the text's right, not under it.
    ImVec2 buttons;  // Their size, in logical units.
};

// At the cursor, which stays. Returns the height that it takes in this frame. The buttons are drawn
// from the corner that they are given.
float notice_strip(const Notice& notice, float width, const std::function<void(ImVec2)>& buttons);
// The next time, it slides in.
void hide_notice(const std::string& id);

}  // namespace ui
