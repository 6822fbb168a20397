// Buttons, switches and check boxes. Each returns true in the frame in which it is pressed; what it
// shows is the caller's to change.
#pragma once

#include <cstdint>
#include <imgui.h>
#include <initializer_list>

namespace ui {

enum class Kind : uint8_t { Primary, Secondary, Ghost, Notice, NoticeOutline, Danger };

// Of a label, "##" and what follows isn't shown; what follows "###" alone tells buttons apart.
bool button(const char* label, Kind kind, float width = 0, bool enabled = true, float height = 36);

// In logical units: for a button that has one of these labels at a time, at least as wide as told.
float button_width(std::initializer_list<const char*> labels, float least);

bool toggle(const char* id, bool on);

// The box and its text, all in one colour.
bool check_box(const char* id, const char* text, bool on, ImU32 colour);
float check_box_width(const char* text);

}  // namespace ui
