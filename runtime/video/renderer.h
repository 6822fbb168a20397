// Turns the state of both video processors into pictures.
#pragma once

#include <cstdint>
#include <functional>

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
    void WriteVdp1Reg(uint32_t offset, uint16_t value);
    void WriteVdp2Reg(uint32_t address, uint16_t value);
    void SetField(bool odd);
    void SetResolution(uint32_t width, uint32_t height, bool exclusive);
    void LatchDisplayMode();
    void BeginFrame();
    void RenderLine(uint32_t line);
    void EndFrame();
    void EraseFramebuffer(uint64_t budget);
    void SwapFramebuffer();
    void BeginDrawing();
    void DrawCommand(uint32_t address);
    void EndDrawing();

    // What the bus needs to place an access.
    uint32_t ShownFramebuffer() const { return shownFramebuffer; }
    uint32_t ColorRamMode() const { return colorRamMode; }

  private:
    Memory memory;
    uint32_t shownFramebuffer = 1;
    uint32_t colorRamMode = 0;
};

}  // namespace trevask::video
