#pragma once

#include <cstdint>

namespace trevask::sound {

// What the sound processor reads and writes; words are big-endian.
class M68KBus {
  public:
    virtual ~M68KBus() = default;
    virtual uint8_t Read8(uint32_t address) = 0;
    virtual uint16_t Read16(uint32_t address) = 0;
    virtual void Write8(uint32_t address, uint8_t value) = 0;
    virtual void Write16(uint32_t address, uint16_t value) = 0;
};

}  // namespace trevask::sound
