// Lines of text to type. They edit the caller's text in place, zero-terminated, and return true
// when it changed. The hint stands in an empty one.
#pragma once

#include <span>

namespace ui {

// Escape brings back the text from before.
bool text_field(const char* id, std::span<char> text, const char* hint, float width);
// With a cross that empties it, as Escape does.
bool search_box(const char* id, std::span<char> text, const char* hint, float width);

}  // namespace ui
