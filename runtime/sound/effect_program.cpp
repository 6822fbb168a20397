#include "runtime/sound/effect_program.h"

#include <algorithm>

namespace trevask::sound {
namespace {

// A step as the program's memory has it.
struct Step {
    explicit Step(uint64_t word)
        : TRA(Bits(word, 56, 7)),
          TWT(Bits(word, 55, 1)),
          TWA(Bits(word, 48, 7)),
          XSEL(Bits(word, 47, 1)),
          YSEL(Bits(word, 45, 2)),
          IRA(Bits(word, 38, 6)),
          IWT(Bits(word, 37, 1)),
          IWA(Bits(word, 32, 5)),
          TABLE(Bits(word, 31, 1)),
          MWT(Bits(word, 30, 1)),
          MRD(Bits(word, 29, 1)),
          EWT(Bits(word, 28, 1)),
          EWA(Bits(word, 24, 4)),
          ADRL(Bits(word, 23, 1)),
          FRCL(Bits(word, 22, 1)),
          SHIFT(Bits(word, 20, 2)),
          YRL(Bits(word, 19, 1)),
          NEGB(Bits(word, 18, 1)),
          ZERO(Bits(word, 17, 1)),
          BSEL(Bits(word, 16, 1)),
          COEFI(Bits(word, 9, 6)),
          NOFL(Bits(word, 8, 1)),
          MASA(Bits(word, 2, 5)),
          ADREB(Bits(word, 1, 1)),
          NXADR(Bits(word, 0, 1)) {}

    static uint8_t Bits(uint64_t word, uint32_t first, uint32_t count) {
        return word >> first & ((1u << count) - 1);
    }

    bool KeepsInput() const { return IRA >= EffectProgram::kKeptInput; }
    bool LoadsAdrsFromAcc() const { return ADRL && SHIFT == 3; }
    // Whether the step does something with what the one before has summed up, beside or before
    // summing up itself.
    bool TakesAcc() const { return TWT || EWT || FRCL || MWT || LoadsAdrsFromAcc(); }
    bool AddsAcc() const { return BSEL && !ZERO; }
    bool TakesInput() const { return YRL || (ADRL && SHIFT != 3); }

    uint8_t TRA, TWT, TWA, XSEL, YSEL, IRA, IWT, IWA, TABLE, MWT, MRD, EWT, EWA, ADRL, FRCL, SHIFT,
        YRL, NEGB, ZERO, BSEL, COEFI, NOFL, MASA, ADREB, NXADR;
};

EffectAction Common(const Step& step) {
    constexpr uint8_t kFactors[4] = {EffectProgram::kFrc, 0, EffectProgram::kHighY,
                                     EffectProgram::kLowY};
    EffectAction action = {};
    action.input = std::min<uint8_t>(step.IRA, EffectProgram::kKeptInput);
    action.factor = step.YSEL == 1 ? step.COEFI : kFactors[step.YSEL];
    action.temp = step.TRA;
    action.doubled = step.SHIFT == 1 || step.SHIFT == 2;
    action.cut = step.SHIFT >= 2;
    action.MASA = step.MASA;
    action.NXADR = step.NXADR;
    action.ADREB = step.ADREB;
    action.TABLE = step.TABLE;
    action.NOFL = step.NOFL;
    return action;
}

EffectAction::Kind Sum(const Step& step) {
    const int addend = step.ZERO ? 0 : 1 + 2 * step.NEGB + !step.BSEL;
    return EffectAction::Kind((step.XSEL ? EffectAction::kInput : EffectAction::kTemp) + addend);
}

// What may wait to be finished when a step begins. A read goes first.
struct Waiting {
    bool read = true, write = true;

    void Run(const Step& step) {
        write = step.MWT || (read && write);
        read = step.MRD;
    }
    void RunIdle() { write = false; }
};

// Writes down the actions of one step after another.
class ActionList {
  public:
    explicit ActionList(EffectAction* first) : end(first) {}

    // `next` is the step that runs after this one. The last one before registers may be written
    // again leaves nothing out.
    void Add(const Step& step, const Step& next, bool last);
    void AddIdle();
    void Add(EffectAction::Kind kind) {
        *end = {};
        (end++)->kind = kind;
    }

    const EffectAction* End() const { return end; }

    Waiting waiting;

  private:
    EffectAction* end;
};

void ActionList::Add(const Step& step, const Step& next, bool last) {
    const EffectAction common = Common(step);
    const auto add = [&](EffectAction::Kind kind, uint8_t target = 0) {
        *end = common;
        end->kind = kind;
        (end++)->target = target;
    };
    const bool sums = last || step.TakesAcc() || next.TakesAcc() || next.AddsAcc();
    const bool loads = last || step.TakesInput() || next.KeepsInput();
    if (loads) add(EffectAction::kLoadInput);
    if (sums) add(Sum(step));
    if (step.TWT) add(EffectAction::kStoreTemp, step.TWA);
    if (step.EWT) add(EffectAction::kStoreOutput, step.EWA);
    if (step.FRCL) add(EffectAction::kStoreFrc);
    if (step.YRL) add(EffectAction::kStoreY);
    if (step.IWT) add(EffectAction::kStoreMems, step.IWA);

    // The address of an access is its own step's, or the last one's before it is finished.
    if (waiting.read || waiting.write) add(EffectAction::kFinishAccess);
    waiting.Run(step);
    if (step.MRD && step.MWT) {
        add(EffectAction::kReadAndWrite);
    } else if (step.MRD || step.MWT) {
        add(step.MRD ? EffectAction::kRead : EffectAction::kWrite);
    } else if (waiting.write || last) {
        add(EffectAction::kAddress);
    }
    if (step.ADRL) add(EffectAction::kStoreAdrs);
}

void ActionList::AddIdle() {
    if (waiting.write) Add(EffectAction::kFinishWrite);
    waiting.RunIdle();
}

}  // namespace

void EffectProgram::TakeApart(const uint64_t* steps, uint32_t length) {
    ActionList list(actions.data());
    const uint32_t last = std::min(length, kFirstEffectStep) - 1;
    for (uint32_t group = 0; group < pauses.size(); ++group) {
        const EffectAction* const begin = list.End();
        const auto pauseIf = [&](bool needed) {
            if (needed) list.Add(EffectAction::kPause);
            return needed;
        };
        const auto add = [&](uint32_t place) {
            const uint32_t number = (kFirstEffectStep + 4 * group + place) % kEffectSteps;
            const bool mayWrite = list.waiting.write;
            if (number < length) {
                const Step next(steps[number + 1 < length ? number + 1 : 0]);
                list.Add(Step(steps[number]), next, number == last);
            } else {
                list.AddIdle();
            }
            return mayWrite;
        };
        pauses[group].afterFirst = pauseIf(add(0));
        const bool secondMayWrite = add(1);
        pauses[group].afterThird = pauseIf(add(2) || secondMayWrite);
        add(3);
        pauses[group].afterLast = pauseIf(list.End() != begin);
    }
}

}  // namespace trevask::sound
