// What the effect program has written to sound RAM within a sample. It runs ahead of the slots,
// which still get what was there before.
#pragma once

#include <array>
#include <cstdint>

#include "runtime/sound/effect_program.h"

namespace trevask::sound {

class RamWrites {
  public:
    void Clear() {
        count = 0;
        pages = 0;
    }
    // A step makes no more than one.
    void Add(uint32_t step, uint32_t word, uint16_t before) {
        writes[count++] = {word, before, static_cast<uint16_t>(step)};
        pages |= uint64_t{1} << word / kPageWords;
    }

    // Slots ask for two words each in every sample, and next to none of them has been written.
    bool MayHold(uint32_t word) const { return (pages >> word / kPageWords & 1) != 0; }

    // What `word` had after so many steps of the sample, when it has `value` now.
    uint16_t After(uint32_t steps, uint32_t word, uint16_t value) const;

  private:
    static constexpr uint32_t kPageWords = 0x1000;
    struct Write {
        uint32_t word;
        uint16_t before;
        uint16_t step;
    };
    std::array<Write, kEffectSteps> writes;
    uint32_t count = 0;
    uint64_t pages = 0;  // A bit for each page of sound RAM that has been written to.
};

}  // namespace trevask::sound
