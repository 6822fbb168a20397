// The sound chip's effect processor: 128 program steps a sample, which take what the slots send,
// keep a ring of delayed sound in sound RAM and give 16 outputs back.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "runtime/sound/effect_program.h"

namespace trevask {
struct Archive;
}

namespace trevask::sound {

// Its memories and registers, laid out as they are saved. Where no other width is named, a value
// of 32 bits holds 24 with their sign.
struct DspState {
    uint64_t MPRO[kEffectSteps];
    int32_t TEMP[128];
    int32_t MEMS[32];
    uint16_t COEF[64];  // 13 bits
    uint16_t MADRS[32];
    int32_t MIXS[2][16];  // 20 bits. The slots fill one bank while the program reads the other.
    int16_t EFREG[16];
    int16_t EXTS[2];
    uint8_t ringBase, ringLength;
    uint8_t step;
    uint8_t pad0;
    uint32_t ringOffset, ringMask;  // In words.
    uint8_t length;                 // Of the program.
    uint8_t pad1[3];
    int32_t INPUTS;
    uint32_t ACC;  // 26 bits
    uint16_t FRC;  // 13 bits
    uint8_t pad2[2];
    uint32_t Y;
    uint16_t ADRS;     // 12 bits
    uint16_t MDEC_CT;  // Moves the work memory and the ring by one a pass.
    uint8_t mixsBank;  // Where the slots write: 0, or 16 for the second bank.
    uint8_t pad3;
    uint16_t mixsFresh;  // The entries that nothing has been sent to in this pass.
    uint8_t readPending;
    uint8_t readRaw;  // The word is no float.
    uint8_t pad4[2];
    int32_t MEMVAL;
    uint8_t writePending;
    uint8_t pad5;
    uint16_t writeData;
    uint32_t ADDR;  // Of the access that is pending, in words.
    uint8_t pad6[12];
};
static_assert(sizeof(DspState) == 2088 && offsetof(DspState, ringBase) == 2020 &&
              offsetof(DspState, INPUTS) == 2036 && offsetof(DspState, MEMVAL) == 2064);

class Dsp {
  public:
    explicit Dsp(uint8_t* ram) : soundRam(ram) { Reset(); }

    void Reset();

    void BeginSample();
    // Runs the program up to its next pause, or so many pauses on.
    void Run(uint32_t pauses) {
        if (pauses != 0) RunActions(pauses);
    }
    EffectProgram::Pauses PausesOf(uint32_t slotStep) const { return program.PausesOf(slotStep); }

    // The program gets what the slots have sent, and its memories turn by a word.
    void EndPass();

    // What a slot sends to one of the 16 entries, in 20 bits.
    void Send(uint32_t entry, int32_t value) {
        int32_t& sum = state.MIXS[state.mixsBank / 16][entry];
        if (state.mixsFresh >> entry & 1) {
            state.mixsFresh ^= 1 << entry;
            sum = value;
        } else if (value != 0) {
            sum += value;
        }
    }

    // The 16 outputs of the program, and both external inputs after them.
    static constexpr uint32_t kOutputs = 18;
    int32_t Output(uint32_t number) const {
        return number < 16 ? state.EFREG[number] : state.EXTS[number - 16];
    }
    void SetExternalInputs(int16_t left, int16_t right);

    // The chip's registers from 0x700 to 0xEE3, and the one of the ring.
    uint16_t Read(uint32_t address) const;
    void Write(uint32_t address, uint16_t value);
    uint16_t Ring() const;
    void SetRing(uint16_t value);

    void Serialize(Archive& archive);

  private:
    const int32_t* ProgramMixs() const { return state.MIXS[state.mixsBank == 0]; }
    int32_t* ProgramMixs() { return state.MIXS[state.mixsBank == 0]; }
    void RunActions(uint32_t pauses);
    void UpdateProgramLength(uint32_t step);
    void Refresh();
    void TakeMixs();
    void SetY(uint32_t value);
    void SetAddress(const EffectAction& action);
    void StartWrite(const EffectAction& action, int32_t value);
    void FinishRead();
    void FinishWrite();

    DspState state;
    uint8_t* soundRam;

    // These follow from the state, and are made anew for the sample after a change.
    bool changed, programChanged;
    EffectProgram program;
    const EffectAction* next;
    std::array<int32_t, EffectProgram::kInputs> inputs;
    std::array<int16_t, EffectProgram::kFactors> factors;
};

}  // namespace trevask::sound
