// What the mouse, the keys and a gamepad do to a widget. Whoever moves about by keys or gamepad
// sees a ring around the item that has the focus.
#pragma once

#include <imgui.h>

struct ImRect;

namespace ui {

bool focus_shown();
void show_focus();
// To the item drawn last.
void focus_item();
// To the first item that follows in this frame.
void focus_next_item();
// Whether the focus is shown and a gamepad moved it last.
bool gamepad_in_use();
// The gamepad's button that goes back.
ImGuiKey cancel_key();

// For widgets without press_item: true once after focus_next_item.
bool take_focus_request();

struct Press {
    bool pressed = false;
    bool hovered = false;
    bool held = false;
};

// Adds a widget to the window, over the whole rectangle. Keys and gamepad pass over one that isn't
// navigable.
Press press_item(const ImRect& rect, ImGuiID id, bool enabled = true, bool navigable = true);

// The ring of the widget drawn last, if it has the focus.
enum class Ring { Outside, Inside };
void focus_ring(const ImRect& rect, ImGuiID id, float rounding, Ring place = Ring::Outside);
void focus_ring(const ImRect& rect, ImGuiID id, float rounding, Ring place, ImU32 colour);

}  // namespace ui
