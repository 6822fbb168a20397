#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "port/core/port.h"

namespace port {

// What the port keeps of the pictures that it shows.
struct Port::Pictures {
    // The last one as the game drew it, without the HUD. False when there is none yet.
    bool CopyLast(std::vector<uint32_t>& pixels, uint32_t& width, uint32_t& height);
    void TakeLast(const uint32_t* pixels, uint32_t width, uint32_t height);

    std::vector<uint32_t> last;
    uint32_t lastWidth = 0, lastHeight = 0;
    uint64_t lastSerial = 0;

    std::vector<uint32_t> readBack;  // From the GPU.
    bool widescreenOn = false;

    struct HudLayer {
        uint64_t serial;
        uint32_t width, height;  // Of the picture under it.

        bool operator==(const HudLayer&) const = default;
    };
    std::optional<HudLayer> hudLayer;  // As it was last drawn.
    std::vector<uint32_t> hudPixels;
};

}  // namespace port
