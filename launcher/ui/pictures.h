#pragma once

#include <SDL3/SDL_render.h>
#include <cstdint>
#include <span>

namespace ui {

// Made once under each name; the renderer keeps it as long as it lives. Null when there is no
// renderer or no such picture. With a length in pixels, the longer side is shrunk to that:
// renderers leave out pixels of a picture that they draw much smaller than it is.
SDL_Texture* png_texture(SDL_Renderer* renderer, const char* name, std::span<const uint8_t> png,
                         int longest = 0);

}  // namespace ui
