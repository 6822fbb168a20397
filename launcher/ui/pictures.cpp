#include "launcher/ui/pictures.h"

#include <string>
#include <vector>

#include "common/png.h"

namespace ui {
namespace {

SDL_Texture* MakeTexture(SDL_Renderer* renderer, std::span<const uint8_t> png) {
    int width = 0, height = 0;
    const std::vector<uint32_t> pixels = port::DecodePng(png, width, height);
    if (pixels.empty()) return nullptr;
    SDL_Texture* const texture = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32,
                                                   SDL_TEXTUREACCESS_STATIC, width, height);
    if (texture == nullptr) return nullptr;
    SDL_UpdateTexture(texture, nullptr, pixels.data(), width * 4);
    SDL_SetTextureScaleMode(texture, SDL_SCALEMODE_LINEAR);
    return texture;
}

}  // namespace

SDL_Texture* png_texture(SDL_Renderer* renderer, const char* name, std::span<const uint8_t> png) {
    if (renderer == nullptr) return nullptr;
    const std::string kept = std::string("korvane.picture.") + name, tried = kept + ".tried";
    const SDL_PropertiesID properties = SDL_GetRendererProperties(renderer);
    if (!SDL_GetBooleanProperty(properties, tried.c_str(), false)) {
        SDL_SetBooleanProperty(properties, tried.c_str(), true);
        SDL_SetPointerProperty(properties, kept.c_str(), MakeTexture(renderer, png));
    }
    return static_cast<SDL_Texture*>(SDL_GetPointerProperty(properties, kept.c_str(), nullptr));
}

}  // namespace ui
