// Texts drawn in software with the two built-in fonts. They are UTF-8; what isn't shows as question
// marks. Scales are the size of a glyph's dot in pixels.
#pragma once

#include <cstdint>
#include <string_view>

#include "common/pixel_canvas.h"

namespace port {

using TextCanvas = ostrel::MenuCanvas;

// From one character or line to the next, in dots. A glyph itself is 5 wide and 7 high.
constexpr float kCharacterPitch = 6, kLinePitch = 10;

void DrawText(const TextCanvas& canvas, uint32_t colour, std::string_view text, float x, float y,
              float scale);
// Wrapped at spaces to a width above 0, else in one line. Returns the number of lines.
int DrawTextLine(const TextCanvas& canvas, uint32_t colour, std::string_view text, float x, float y,
                 float scale, float width);

}  // namespace port

namespace ostrel {

float TextWidth(std::string_view text, float scale);
// As many as DrawTextLine draws.
int CountTextLines(std::string_view text, float scale, float width);

// In capitals of 3 by 5 dots, 4 from one to the next.
void DrawTinyText(const MenuCanvas& canvas, uint32_t colour, std::string_view text, float x,
                  float y, float scale);

}  // namespace ostrel
