// The effect processor's program, taken apart into what its steps really do.
#pragma once

#include <array>
#include <cstdint>

namespace trevask::sound {

inline constexpr uint32_t kEffectSteps = 128;

// A sample of the output begins with this step.
inline constexpr uint32_t kFirstEffectStep = 104;

struct alignas(16) EffectAction {
    enum Kind : uint8_t {
        // ACC becomes the sum of a product, of INPUTS or a word of TEMP, and of what is added.
        kInput,
        kInputAndAcc,
        kInputAndTemp,
        kInputLessAcc,
        kInputLessTemp,
        kTemp,
        kTempAndAcc,
        kTempAndTemp,
        kTempLessAcc,
        kTempLessTemp,
        kLoadInput,
        // These take the sum that the step before has left.
        kStoreTemp,
        kStoreOutput,
        kStoreFrc,
        kStoreY,
        kStoreAdrs,
        kStoreMems,
        kFinishAccess,
        kFinishWrite,
        kAddress,
        kRead,
        kWrite,
        kReadAndWrite,
        kPause,
    };

    Kind kind;
    uint8_t input;   // Which of the processor's inputs, and
    uint8_t factor;  // of its factors.
    uint8_t temp;
    uint8_t target;
    bool doubled;  // SHIFT, as it changes a sum that is passed on: first doubled, and
    bool cut;      // then cut off instead of held in bounds.
    uint8_t MASA;
    bool NXADR, ADREB, TABLE, NOFL;
};

class EffectProgram {
  public:
    // The first inputs are MEMS. The kept one is what INPUTS has.
    enum Input : uint8_t { kMixs = 32, kExts = 48, kKeptInput = 50, kInputs };
    // The first factors are COEF.
    enum Factor : uint8_t { kFrc = 64, kHighY, kLowY, kFactors };

    void TakeApart(const uint64_t* steps, uint32_t length);

    // From the first step of a sample on.
    const EffectAction* Actions() const { return actions.data(); }

    // The actions pause, 0 or 1 times each, after the four steps that run with a slot step; and
    // where they write to sound RAM, in time for the slots to read it after the first step and the
    // third.
    struct Pauses {
        uint8_t afterFirst, afterThird, afterLast;
        uint32_t All() const { return afterFirst + afterThird + afterLast; }
    };
    Pauses PausesOf(uint32_t slotStep) const { return pauses[slotStep]; }

  private:
    static constexpr uint32_t kMostActionsOfAStep = 11;
    std::array<EffectAction, kEffectSteps * kMostActionsOfAStep> actions;
    std::array<Pauses, kEffectSteps / 4> pauses;
};

}  // namespace trevask::sound
