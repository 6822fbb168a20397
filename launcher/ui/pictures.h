#pragma once

#include <SDL3/SDL_render.h>
#include <cstdint>
#include <span>

namespace ui {

// Made once under each name; the renderer keeps it as long as it lives. Null when there is no
// renderer or no such picture.
SDL_Texture* png_texture(SDL_Renderer* renderer, const char* name, std::span<const uint8_t> png);

}  // namespace ui
