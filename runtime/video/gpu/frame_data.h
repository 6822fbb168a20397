// A frame in the form that the shaders read it in: one buffer of data, and the settings of the
// composition, which say where things stand in it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "runtime/video/frame.h"
#include "runtime/video/vdp1_commands.h"

namespace trevask::video {

// The uniform block of compose.frag.
struct ComposeSettings {
    uint32_t outputWidth, outputHeight;
    uint32_t pictureWidth, pictureHeight;
    uint32_t spritesWidth, spritesHeight;
    uint32_t samples;
    uint32_t blackMargin;

    uint32_t colors, backColors;
    uint32_t layers, layersDrawn;
    uint32_t spriteWindow;

    uint32_t spriteType, spriteMixed, spriteColorOffset;
    uint32_t spriteColorBits, spritePriorityShift, spritePriorityBits, spriteTopBit;
    uint32_t spritePriorities;
    uint32_t spriteWindowOn, spriteWindowed, spriteWindowArea;

    uint32_t floorRows, floorDots;
    uint32_t floorLines;
    uint32_t vdp2Memory;
    Floor floor;

    alignas(16) int32_t screens[7][4];
    uint32_t floorPlanes[16];
};
static_assert(offsetof(ComposeSettings, screens) == 176 && sizeof(ComposeSettings) == 352);

class FrameData {
  public:
    // Takes note of the frame's parts; they are only read by `CopyTo`.
    void LayOut(const Frame& frame);

    uint32_t Size() const { return size; }
    void CopyTo(uint8_t* target) const;

    // Where a snapshot of the VDP1's memory stands.
    uint32_t Vdp1Snapshot(uint32_t n) const { return snapshots + n * kVdp1MemorySize; }

    ComposeSettings settings = {};

  private:
    struct Piece {
        const void* data;
        uint32_t place, size;
    };

    // Places are in bytes.
    uint32_t Add(const void* data, size_t bytes);
    void AddLayers(const Frame& frame);
    void AddFloor(const Frame& frame);
    uint32_t AddFloorLines(const Frame& frame);

    std::vector<Piece> pieces;
    std::vector<float> floorLines;
    uint32_t size = 0;
    uint32_t snapshots = 0;
};

}  // namespace trevask::video
