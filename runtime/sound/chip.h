// The sound chip: 32 slots, the effect processor, timers, interrupts and DMA, into one stereo
// stream.
#pragma once

#include <array>
#include <cstdint>
#include <functional>

#include "runtime/sound/effect_dsp.h"
#include "runtime/sound/sends.h"
#include "runtime/sound/slots.h"
#include "runtime/sound/timers_and_dma.h"

namespace trevask {
struct Archive;
}

namespace trevask::sound {

class Chip {
  public:
    explicit Chip(uint8_t* ram);

    void Reset();

    // Every slot and the whole effect program, for one sample of the output.
    void RunSample();

    // A byte access passes the byte itself, whichever half of the register it is.
    uint16_t Read(uint32_t address, bool word) const;
    void Write(uint32_t address, uint16_t value, bool word);

    void Serialize(Archive& archive);

    std::function<void(int16_t left, int16_t right)> output;
    std::function<void(uint8_t level)> m68kLevel;
    std::function<void(bool raised)> scuLine;
    bool (*cddaSource)(int16_t& left, int16_t& right) = nullptr;
    bool interpolate = true;
    bool outputOn = true;

  private:
    // The bits of a register that an access reaches, and their new value in place.
    struct Written {
        uint16_t value, mask;
        uint16_t Over(uint16_t old) const { return (old & ~mask) | value; }
        bool Low() const { return (mask & 0x00FF) != 0; }
        bool High() const { return (mask & 0xFF00) != 0; }
    };

    uint16_t ReadWord(uint32_t address) const;
    uint16_t ReadCommon(uint32_t address) const;
    void WriteSlot(Slot& slot, uint32_t word, Written written);
    void WriteCommon(uint32_t address, Written written);
    uint16_t Monitor() const;
    bool StateIsSound() const;

    template <int32_t from, int32_t to>
    void RunSlots();
    void Begin(int32_t step);
    void End(int32_t step);
    void Pitch(Slot& slot, uint32_t step);
    void Modulate(Slot& slot, uint32_t position);
    void Fetch(Slot& slot, const Slot& neighbour, uint32_t step) const;
    void Envelope(Slot& slot, uint32_t step);
    void UpdateSends(const Slot& slot);
    void Finish();
    uint32_t NoiseAfter(uint32_t steps) const { return noiseBits >> steps & 0x1FFFF; }

    void EndSample();
    void Raise(uint32_t source);
    void UpdateM68KInterrupts();
    void UpdateScuLine();
    void WriteInterrupts(uint32_t address, Written written);
    void WriteDma(uint32_t address, Written written);
    void ExecuteDMA();
    void EndDma();

    uint8_t* soundRam;
    std::array<Slot, kSlots> slots = {};
    uint32_t awake;  // A bit for each slot. Of the others nothing but the LFO moves.
    std::array<int16_t, kSlots> outs;        // What each has given last,
    Sends<kSlots> directSends;               // where that goes,
    Sends<kSlots> effectSends;               // and where the effect output of the same number does.
    std::array<int16_t, kSlots> inputGains;  // Of what the effect processor gets, in eighths.
    Dsp dsp;
    std::array<int16_t, 64> stack;  // What the slots gave in the last 64 steps.
    uint32_t stackPos;
    uint8_t keyOnPending, keyOnLatched;
    uint32_t masterVolume;
    uint8_t dac18;
    uint8_t mem4mb;
    uint8_t monitorSlot;
    std::array<Timer, 3> timers;
    Interrupts interrupts;
    Dma dma;
    uint64_t sampleCount;
    uint32_t noise;              // 17 bits, which move on by one a step.
    uint64_t noiseBits;          // All that a sample needs.
    std::array<int32_t, 2> mix;  // Left and right.
    int32_t lastLeft, lastRight;
    // Saved with the rest and never used: the disc's sound comes from `cddaSource`.
    std::array<uint8_t, 15 * 2352> cddaRing;
    uint32_t cddaRead, cddaWrite;
    uint8_t cddaActive;
};

}  // namespace trevask::sound
