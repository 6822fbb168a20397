// Rows of lists, and the chips and caps that stand for keys. Each of the first three returns true
// in the frame in which it is pressed.
#pragma once

#include <imgui.h>

struct ImRect;

namespace ui {

bool list_item(const char* label, bool selected, float width);

// An entry of a sidebar, a group's with a chevron that shows whether it is open.
enum class Group { None, Closed, Open };
bool nav_item(const char* label, bool selected, float width, bool navigable = true,
              float indent = 0, Group group = Group::None);

// What a control is bound to; while it listens for another key it can't be pressed. The caller gets
// its place, to put marks beside it.
bool key_chip(const char* id, const char* text, bool listening, float width, ImRect& place);
// Returns its width in pixels.
float keycap(const char* name);

}  // namespace ui
