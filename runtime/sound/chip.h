// The sound chip: 32 slots, the effect processor, timers, interrupts and DMA, into one stereo
// stream.
#pragma once

#include <cstdint>
#include <functional>

namespace trevask {
struct Archive;
}

namespace trevask::sound {

class Chip {
  public:
    explicit Chip(uint8_t* ram) : soundRam(ram) {}

    void Reset();
    void Step(uint32_t slot);
    // A byte access passes the byte itself, whichever half of the register it is.
    uint16_t Read(uint32_t address, bool word);
    void Write(uint32_t address, uint16_t value, bool word);
    void Serialize(Archive& archive);

    std::function<void(int16_t left, int16_t right)> output;
    std::function<void(uint8_t level)> m68kLevel;
    std::function<void(bool raised)> scuLine;
    bool (*cddaSource)(int16_t& left, int16_t& right) = nullptr;
    bool interpolate = true;
    bool outputOn = true;

  private:
    uint8_t* soundRam;
};

}  // namespace trevask::sound
