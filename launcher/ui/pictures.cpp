#include "launcher/ui/pictures.h"

#include <algorithm>
#include <utility>

#include "common/png.h"

namespace ui {
namespace {

// Each pixel is the average of those that it covers, by their opacity.
uint32_t Average(const Picture& picture, int left, int right, int top, int bottom) {
    uint64_t sums[4] = {};  // A pixel may cover a large picture.
    for (int y = top; y < bottom; ++y) {
        for (int x = left; x < right; ++x) {
            const uint32_t pixel = picture.pixels[static_cast<size_t>(y * picture.width + x)];
            const uint64_t alpha = pixel >> 24;
            for (int i = 0; i < 3; ++i) sums[i] += (pixel >> (8 * i) & 0xFF) * alpha;
            sums[3] += alpha;
        }
    }
    const uint64_t alpha = sums[3];
    if (alpha == 0) return 0;
    const auto count = static_cast<uint64_t>((right - left) * (bottom - top));
    return static_cast<uint32_t>(sums[0] / alpha | sums[1] / alpha << 8 | sums[2] / alpha << 16 |
                                 alpha / count << 24);
}

}  // namespace

Picture decoded(std::span<const uint8_t> png) {
    Picture picture;
    picture.pixels = port::DecodePng(png, picture.width, picture.height);
    return picture;
}

Picture shrunk(Picture picture, int longest) {
    const int side = std::max(picture.width, picture.height);
    if (longest <= 0 || side <= longest) return picture;
    Picture small;
    small.width = std::max(picture.width * longest / side, 1);
    small.height = std::max(picture.height * longest / side, 1);
    for (int y = 0; y < small.height; ++y) {
        for (int x = 0; x < small.width; ++x) {
            small.pixels.push_back(Average(
                picture, x * picture.width / small.width, (x + 1) * picture.width / small.width,
                y * picture.height / small.height, (y + 1) * picture.height / small.height));
        }
    }
    return small;
}

SDL_Texture* make_texture(SDL_Renderer* renderer, const Picture& picture) {
    if (renderer == nullptr || picture.pixels.empty()) return nullptr;
    SDL_Texture* const texture = SDL_CreateTexture(
        renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, picture.width, picture.height);
    if (texture == nullptr) return nullptr;
    SDL_UpdateTexture(texture, nullptr, picture.pixels.data(), picture.width * 4);
    SDL_SetTextureScaleMode(texture, SDL_SCALEMODE_LINEAR);
    return texture;
}

SDL_Texture* kept_texture(SDL_Renderer* renderer, const std::string& name,
                          const std::function<Picture()>& picture) {
    if (renderer == nullptr) return nullptr;
    const std::string kept = "korvane.picture." + name, tried = kept + ".tried";
    const SDL_PropertiesID properties = SDL_GetRendererProperties(renderer);
    if (!SDL_GetBooleanProperty(properties, tried.c_str(), false)) {
        SDL_SetBooleanProperty(properties, tried.c_str(), true);
        SDL_SetPointerProperty(properties, kept.c_str(), make_texture(renderer, picture()));
    }
    return static_cast<SDL_Texture*>(SDL_GetPointerProperty(properties, kept.c_str(), nullptr));
}

SDL_Texture* png_texture(SDL_Renderer* renderer, const char* name, std::span<const uint8_t> png,
                         int longest) {
    return kept_texture(renderer, name + std::to_string(longest),
                        [&] { return shrunk(decoded(png), longest); });
}

}  // namespace ui
