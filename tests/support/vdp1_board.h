// The memories and registers that a VDP1 command is drawn with, and the frame buffer as text.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "runtime/bytes.h"
#include "runtime/video/vdp1_raster.h"

namespace trevask::test {

struct Vdp1Board {
    std::vector<uint8_t> memory = std::vector<uint8_t>(video::kVdp1MemorySize);
    std::vector<uint8_t> frameBuffer = std::vector<uint8_t>(video::kFramebufferSize);
    video::Vdp1Regs regs;
    video::Vdp1Clip clip;
    bool doubleDensity = false;

    video::DrawTarget Target() {
        return {memory.data(), frameBuffer.data(), regs, clip, doubleDensity};
    }
    void Draw(const video::Command& command) { video::RasterCommand(Target(), command); }

    void Words(uint32_t address, std::initializer_list<uint16_t> words) {
        for (const uint16_t word : words) {
            Store16(&memory[address], word);
            address += 2;
        }
    }
    uint16_t At(int x, int y) const { return Load16(&frameBuffer[2 * (x + y * regs.fbWidth)]); }
    void Set(int x, int y, uint16_t color) {
        Store16(&frameBuffer[2 * (x + y * regs.fbWidth)], color);
    }
    // The last hexadecimal digit of each pixel, '.' for one that is 0.
    std::string Row(int y, int count) const {
        std::string row;
        for (int x = 0; x < count; ++x) {
            row += At(x, y) == 0 ? '.' : "0123456789ABCDEF"[At(x, y) % 16];
        }
        return row;
    }
};

// Vertices are A, B, C, D.
using Vertices = std::array<std::array<int, 2>, 4>;

inline video::Command MakeCommand(uint16_t control, uint16_t mode, uint16_t color,
                                  const Vertices& vertices) {
    video::Command command = {};
    command.control = control;
    command.mode = mode;
    command.color = color;
    for (int i = 0; i < 4; ++i) {
        command.vertices[i][0] = static_cast<uint16_t>(vertices[i][0]);
        command.vertices[i][1] = static_cast<uint16_t>(vertices[i][1]);
    }
    return command;
}

}  // namespace trevask::test
