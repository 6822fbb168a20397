// Turns the state of both video processors into pictures.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "runtime/video/frame.h"
#include "runtime/video/vdp1_commands.h"
#include "runtime/video/vdp2_registers.h"

namespace trevask {
struct Archive;
}

namespace trevask::video {

// The video memories, owned by the board, in the guest's byte order.
struct Memory {
    uint8_t* vdp1;             // 512 KB
    uint8_t* frameBuffers[2];  // 256 KB each
    uint8_t* vdp2;             // 512 KB
    uint8_t* colorRam;         // 4 KB
};

// Rows of a normal layer whose left and right parts belong at the edges of a widened picture.
struct WideSplit {
    uint32_t layer;  // 0 to 3 = NBG0 to NBG3.
    uint32_t firstRow, endRow;
    uint32_t leftWidth;
    uint32_t rightStart;
};

// Copied as a whole to run ahead, so no member may point into the object itself.
class Renderer {
  public:
    enum class Mode { Off = 0, Software = 1, Gpu = 3 };
    using PictureSink =
        std::function<void(const uint32_t* pixels, uint32_t width, uint32_t height)>;

    explicit Renderer(const Memory& view) : memory(view) {}

    void SetMode(Mode mode, PictureSink sink);
    void Reset(bool clearPicture);
    void Serialize(Archive& archive);
    void Report() const;

    // The machine calls these at fixed points of its video timing.
    void WriteVdp2Reg(uint32_t address, uint16_t value);
    void SetField(bool odd);
    void SetResolution(uint32_t width, uint32_t height, bool exclusive);
    void LatchDisplayMode();
    void BeginFrame();
    void RenderLine(uint32_t line);
    void EndFrame();

    // vdp1_commands.cpp
    void WriteVdp1Reg(uint32_t offset, uint16_t value);
    void EraseFramebuffer(uint64_t budget);
    void SwapFramebuffer();
    void BeginDrawing();
    void DrawCommand(uint32_t address);
    void EndDrawing();

    // What the bus needs to place an access.
    uint32_t ShownFramebuffer() const { return vdp1.shownFramebuffer; }
    uint32_t ColorRamMode() const { return vdp2.colorRamMode; }

    // Set by the port.
    std::function<void(const Frame&)> drawFrame;
    uint32_t widescreen = 0;  // Pixels added at each side, at low resolution.
    std::vector<WideSplit> wideSplits;
    bool wideSplitsOn = true;
    bool barsWithRotation = false;
    bool skipGpuFeed = false;  // The frame is run but not shown.
    bool doubleLines = true;
    bool floorOn = true;

  private:
    // The picture's width at low resolution, which the sprite layer always has.
    uint32_t LowWidth() const { return width > 352 ? width / 2 : width; }
    void AddQuads(const Command& command);

    Memory memory;
    bool active = false;
    bool gpu = false;

    // The VDP1's half: vdp1_commands.cpp, vdp1_raster.cpp
    Vdp1State vdp1;

    // The VDP2's half: renderer.cpp and the files of the layers
    Vdp2Regs vdp2 = {};
    uint32_t width = 320, height = 224;
    bool exclusive = false;  // A mode for exclusive monitors, with 480 progressive lines.
    bool field = false;

    Frame frame;
};

}  // namespace trevask::video
