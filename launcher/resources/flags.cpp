#include "launcher/resources/flags.h"

#include <imgui.h>
#include <vector>

#include "common/png.h"
#include "common/text.h"
#include "launcher/resources/resources.h"
#include "launcher/ui/theme.h"

namespace launcher::flags {
namespace {

constexpr int kCellWidth = 48, kCellHeight = 36, kColumns = 16;

SDL_Texture* LoadTexture(SDL_Renderer* renderer, int width, int height,
                         const std::vector<uint32_t>& pixels) {
    SDL_Texture* const texture = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32,
                                                   SDL_TEXTUREACCESS_STATIC, width, height);
    if (texture == nullptr) return nullptr;
    SDL_UpdateTexture(texture, nullptr, pixels.data(), width * 4);
    SDL_SetTextureScaleMode(texture, SDL_SCALEMODE_LINEAR);
    return texture;
}

// The renderer keeps the picture of all flags, and that it was asked for, as long as it lives.
SDL_Texture* FlagsTexture(SDL_Renderer* renderer) {
    constexpr const char* kTexture = "korvane.flags";
    constexpr const char* kTried = "korvane.flags.tried";
    const SDL_PropertiesID kept = SDL_GetRendererProperties(renderer);
    if (!SDL_GetBooleanProperty(kept, kTried, false)) {
        SDL_SetBooleanProperty(kept, kTried, true);
        int width = 0, height = 0;
        const std::vector<uint32_t> pixels = port::DecodePng(ostrel::kFlagsPng, width, height);
        if (!pixels.empty()) {
            SDL_SetPointerProperty(kept, kTexture, LoadTexture(renderer, width, height, pixels));
        }
    }
    return static_cast<SDL_Texture*>(SDL_GetPointerProperty(kept, kTexture, nullptr));
}

}  // namespace

int find(std::string_view code) {
    const std::string upper = ostrel::UpperCase(code);
    for (size_t i = 0; i < countries().size(); ++i) {
        if (upper == countries()[i].code) return static_cast<int>(i);
    }
    return -1;
}

std::string known(std::string_view code) {
    const int place = find(code);
    return place < 0 ? "" : countries()[static_cast<size_t>(place)].code;
}

bool draw(SDL_Renderer* renderer, std::string_view code, float height) {
    const int place = find(code);
    SDL_Texture* const texture =
        place < 0 || renderer == nullptr ? nullptr : FlagsTexture(renderer);
    if (texture == nullptr) return false;

    const ImVec2 size(ui::px(height) * kCellWidth / kCellHeight, ui::px(height));
    const ImVec2 corner = ImGui::GetCursorScreenPos();
    const ImVec2 cell(kCellWidth / static_cast<float>(texture->w),
                      kCellHeight / static_cast<float>(texture->h));
    const ImVec2 from =
        ImVec2(static_cast<float>(place % kColumns), static_cast<float>(place / kColumns)) * cell;
    ImDrawList* const list = ImGui::GetWindowDrawList();
    list->AddImage(reinterpret_cast<ImTextureID>(texture), corner, corner + size, from,
                   from + cell);
    list->AddRect(corner, corner + size, IM_COL32(0, 0, 0, 60));
    ImGui::Dummy(size);
    return true;
}

}  // namespace launcher::flags
