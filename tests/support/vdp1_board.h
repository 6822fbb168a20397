// The VDP1's memories with what a drawing command needs around it.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "runtime/bytes.h"
#include "runtime/video/vdp1_raster.h"

namespace trevask::video {

struct Vdp1Board {
    std::vector<uint8_t> memory = std::vector<uint8_t>(kVdp1MemorySize);
    std::vector<uint8_t> frameBuffer = std::vector<uint8_t>(kFramebufferSize);
    Vdp1Regs regs;
    Vdp1Clip clip;
    bool doubleDensity = false;

    DrawTarget Target() {
        return {memory.data(), frameBuffer.data(), regs, clip, doubleDensity};
    }
    void Draw(const Command& command) { RasterCommand(Target(), command); }

    uint16_t Pixel(int x, int y) const { return Load16(&frameBuffer[2 * (x + y * regs.fbWidth)]); }
    void SetPixel(int x, int y, uint16_t color) {
        Store16(&frameBuffer[2 * (x + y * regs.fbWidth)], color);
    }
};

// A command whose vertices are A, B, C, D.
inline Command MakeCommand(uint16_t control, uint16_t mode, uint16_t color,
                           std::array<std::array<int, 2>, 4> vertices = {}) {
    Command command = {};
    command.control = control;
    command.mode = mode;
    command.color = color;
    for (int i = 0; i < 4; ++i) {
        command.vertices[i][0] = static_cast<uint16_t>(vertices[i][0]);
        command.vertices[i][1] = static_cast<uint16_t>(vertices[i][1]);
    }
    return command;
}

}  // namespace trevask::video
