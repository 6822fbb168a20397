#pragma once

#include <cstdint>
#include <vector>

namespace port {

// The picture in another size: enlarged with hard edges, as the window shows the game's own pixels,
// and made smaller by means, so that no thin stroke is lost.
std::vector<uint32_t> Resize(const std::vector<uint32_t>& pixels, uint32_t width, uint32_t height,
                             uint32_t newWidth, uint32_t newHeight);

}  // namespace port
