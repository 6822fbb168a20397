#include "runtime/sound/effect_dsp.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "runtime/archive.h"
#include "runtime/bytes.h"

namespace trevask::sound {
namespace {

constexpr uint32_t kRamWords = 0x40000;
constexpr uint32_t kAddressMask = 0x7FFFF;
constexpr uint32_t kTempMask = 127;

template <uint32_t bits>
constexpr int32_t Signed(uint32_t value) {
    return static_cast<int32_t>(value << (32 - bits)) >> (32 - bits);
}

constexpr int16_t Factor(uint32_t value) { return Signed<13>(value); }

// Delayed sound is kept in 16 bits: a sign, an exponent of 4 bits that counts the leading zeros,
// and the 11 bits that follow the first set one.
int32_t FromFloat(uint16_t word) {
    const uint32_t exponent = word >> 11 & 15;
    uint32_t value = (word & 0x7FF) << 19;
    if (exponent < 12) value += 0x40000000;
    if ((word & 0x8000) != 0) value ^= 0xC0000000;
    return Signed<24>(static_cast<int32_t>(value) >> (std::min(exponent, 11u) + 8));
}

uint16_t ToFloat(int32_t value) {
    const uint32_t high = static_cast<uint32_t>(value) << 8;
    const uint32_t magnitude = (static_cast<uint32_t>(value >> 23) ^ high) << 1;
    const uint32_t exponent = std::countl_zero(magnitude | 0x80000);
    const uint32_t shift = exponent == 12 ? 8 : 19 - exponent;
    return exponent << 11 | (static_cast<int32_t>(high) >> shift & 0x87FF);
}

// A word of memories whose entries are wider: first the lowest bits alone, then the 16 above them.
template <uint32_t lowBits>
uint16_t ReadPart(int32_t entry, uint32_t address) {
    return (address & 2) != 0 ? entry >> lowBits : entry & ((1 << lowBits) - 1);
}

template <uint32_t lowBits>
int32_t WithPart(int32_t entry, uint32_t address, uint16_t value) {
    constexpr int32_t kLow = (1 << lowBits) - 1;
    return (address & 2) != 0 ? (entry & kLow) | value << lowBits
                              : (entry & ~kLow) | (value & kLow);
}

uint32_t PlaceInStep(uint32_t address) { return 48 - address % 8 * 8; }

bool IsSound(const DspState& state) {
    const auto fits = [](int32_t value) { return std::abs(int64_t{value}) < 1 << 27; };
    return state.step == kFirstEffectStep && state.length <= kEffectSteps &&
           (state.mixsBank == 0 || state.mixsBank == 16) &&
           std::all_of(state.MIXS[0], std::end(state.MIXS[1]), fits) &&
           std::all_of(std::begin(state.TEMP), std::end(state.TEMP), fits);
}

}  // namespace

void Dsp::Reset() {
    state = {};
    state.step = kFirstEffectStep;
    state.ringMask = 0x1FFF;
    state.mixsFresh = 0xFFFF;
    programChanged = true;
    Refresh();
}

uint16_t Dsp::Read(uint32_t address) const {
    if (address < 0x780) return state.COEF[(address - 0x700) / 2] << 3;
    if (address < 0x7C0) return state.MADRS[(address - 0x780) / 2];
    if (address < 0x800) return 0;
    if (address < 0xC00) return state.MPRO[(address - 0x800) / 8] >> PlaceInStep(address);
    if (address < 0xE00) return ReadPart<8>(state.TEMP[(address - 0xC00) / 4], address);
    if (address < 0xE80) return ReadPart<8>(state.MEMS[(address - 0xE00) / 4], address);
    if (address < 0xEC0) return ReadPart<4>(ProgramMixs()[(address - 0xE80) / 4], address);
    return Output((address - 0xEC0) / 2);
}

void Dsp::Write(uint32_t address, uint16_t value) {
    changed = true;
    if (address < 0x780) {
        state.COEF[(address - 0x700) / 2] = value >> 3;
    } else if (address < 0x7C0) {
        state.MADRS[(address - 0x780) / 2] = value;
    } else if (address < 0x800) {
        return;
    } else if (address < 0xC00) {
        const uint32_t number = (address - 0x800) / 8;
        const uint32_t place = PlaceInStep(address);
        uint64_t& step = state.MPRO[number];
        step = (step & ~(uint64_t{0xFFFF} << place)) | uint64_t{value} << place;
        UpdateProgramLength(number);
    } else if (address < 0xE00) {
        int32_t& entry = state.TEMP[(address - 0xC00) / 4];
        entry = Signed<24>(WithPart<8>(entry, address, value));
    } else if (address < 0xE80) {
        int32_t& entry = state.MEMS[(address - 0xE00) / 4];
        entry = Signed<24>(WithPart<8>(entry, address, value));
    } else if (address < 0xEC0) {
        int32_t& entry = ProgramMixs()[(address - 0xE80) / 4];
        entry = WithPart<4>(entry, address, value);
    } else if (address < 0xEE0) {
        state.EFREG[(address - 0xEC0) / 2] = value;
    } else {
        state.EXTS[(address - 0xEE0) / 2] = value;
    }
}

// Every written word makes the program one step longer than it need be.
void Dsp::UpdateProgramLength(uint32_t step) {
    programChanged = true;
    if (state.MPRO[step] != 0) {
        state.length = std::max<uint32_t>(state.length, step + 1);
    } else if (state.length == step + 1) {
        while (state.length != 0 && state.MPRO[state.length - 1] == 0) --state.length;
    }
    if (state.length < kEffectSteps) ++state.length;
}

uint16_t Dsp::Ring() const { return state.ringLength << 7 | state.ringBase; }

void Dsp::SetRing(uint16_t value) {
    state.ringBase = value & 0x7F;
    state.ringLength = value >> 7 & 3;
    state.ringOffset = state.ringBase * 4096;
    state.ringMask = (8192 << state.ringLength) - 1;
}

void Dsp::Serialize(Archive& archive) {
    state.INPUTS = inputs[EffectProgram::kKeptInput];
    DspState loaded = state;
    archive.Value(loaded);
    if (archive.saving || !archive.ok) return;
    archive.ok = IsSound(loaded);
    if (!archive.ok) return;
    state = loaded;
    programChanged = true;
    Refresh();
}

void Dsp::BeginSample() {
    if (changed) Refresh();
    next = program.Actions();
}

void Dsp::Refresh() {
    if (programChanged) program.TakeApart(state.MPRO, state.length);
    std::copy(std::begin(state.MEMS), std::end(state.MEMS), inputs.begin());
    inputs[EffectProgram::kKeptInput] = state.INPUTS;
    TakeMixs();
    SetExternalInputs(state.EXTS[0], state.EXTS[1]);
    for (uint32_t i = 0; i < std::size(state.COEF); ++i) factors[i] = Factor(state.COEF[i]);
    factors[EffectProgram::kFrc] = Factor(state.FRC);
    SetY(state.Y);
    changed = programChanged = false;
}

void Dsp::TakeMixs() {
    for (uint32_t i = 0; i < 16; ++i) inputs[EffectProgram::kMixs + i] = ProgramMixs()[i] * 16;
}

void Dsp::SetExternalInputs(int16_t left, int16_t right) {
    state.EXTS[0] = left;
    state.EXTS[1] = right;
    inputs[EffectProgram::kExts] = left * 256;
    inputs[EffectProgram::kExts + 1] = right * 256;
}

void Dsp::SetY(uint32_t value) {
    state.Y = value & 0xFFFFFF;
    factors[EffectProgram::kHighY] = Factor(state.Y >> 11);
    factors[EffectProgram::kLowY] = Factor((state.Y & 0xFFFF) >> 4);
}

void Dsp::RunActions(uint32_t pauses) {
    // Only the low 26 bits of a sum count. What lies above them is cut off where it is used.
    uint32_t acc = state.ACC;
    uint32_t before = acc;  // The sum that the last step has left.
    const uint32_t turn = state.MDEC_CT;
    for (const EffectAction* action = next;; ++action) {
        const EffectAction& a = *action;
        const auto input = [&] { return inputs[a.input]; };
        const auto temp = [&] { return state.TEMP[(a.temp + turn) & kTempMask]; };
        const auto sum = [&](int32_t x, uint32_t addend) {
            before = acc;
            acc = addend + static_cast<uint32_t>(int64_t{x} * factors[a.factor] >> 12);
        };
        const auto shifted = [&] {
            const int32_t value = Signed<26>(before) << a.doubled;
            return a.cut ? Signed<24>(value) : std::clamp(value, -0x800000, 0x7FFFFF);
        };
        switch (a.kind) {
            case EffectAction::kInput: sum(input(), 0); break;
            case EffectAction::kInputAndAcc: sum(input(), acc); break;
            case EffectAction::kInputAndTemp: sum(input(), temp()); break;
            case EffectAction::kInputLessAcc: sum(input(), -acc); break;
            case EffectAction::kInputLessTemp: sum(input(), -temp()); break;
            case EffectAction::kTemp: sum(temp(), 0); break;
            case EffectAction::kTempAndAcc: sum(temp(), acc); break;
            case EffectAction::kTempAndTemp: sum(temp(), temp()); break;
            case EffectAction::kTempLessAcc: sum(temp(), -acc); break;
            case EffectAction::kTempLessTemp: sum(temp(), -temp()); break;
            case EffectAction::kLoadInput: inputs[EffectProgram::kKeptInput] = input(); break;
            case EffectAction::kStoreTemp:
                state.TEMP[(a.target + turn) & kTempMask] = shifted();
                break;
            case EffectAction::kStoreOutput: state.EFREG[a.target] = shifted() >> 8; break;
            case EffectAction::kStoreFrc:
                state.FRC = a.cut && !a.doubled ? shifted() & 0xFFF : shifted() >> 11 & 0x1FFF;
                factors[EffectProgram::kFrc] = Factor(state.FRC);
                break;
            case EffectAction::kStoreY: SetY(inputs[EffectProgram::kKeptInput]); break;
            case EffectAction::kStoreAdrs:
                state.ADRS = (a.cut && !a.doubled ? shifted() >> 12
                                                  : inputs[EffectProgram::kKeptInput] >> 16) &
                             0xFFF;
                break;
            case EffectAction::kStoreMems:
                state.MEMS[a.target] = inputs[a.target] = state.MEMVAL;
                break;
            case EffectAction::kFinishAccess:
                if (state.readPending) {
                    FinishRead();
                    break;
                }
                [[fallthrough]];
            case EffectAction::kFinishWrite:
                if (state.writePending) FinishWrite();
                break;
            case EffectAction::kAddress: SetAddress(a); break;
            case EffectAction::kReadAndWrite:
            case EffectAction::kRead:
                SetAddress(a);
                state.readPending = 1;
                state.readRaw = a.NOFL;
                if (a.kind == EffectAction::kRead) break;
                StartWrite(a, shifted());
                break;
            case EffectAction::kWrite:
                SetAddress(a);
                StartWrite(a, shifted());
                break;
            case EffectAction::kPause:
                if (--pauses != 0) break;
                state.ACC = acc & 0x3FFFFFF;
                next = action + 1;
                return;
            default: __builtin_unreachable();
        }
    }
}

void Dsp::FinishRead() {
    const uint16_t word = state.ADDR < kRamWords ? Load16(&soundRam[2 * state.ADDR]) : 0;
    state.MEMVAL = state.readRaw ? Signed<16>(word) * 256 : FromFloat(word);
    state.readPending = state.readRaw = 0;
}

void Dsp::FinishWrite() {
    if (state.ADDR < kRamWords) Store16(&soundRam[2 * state.ADDR], state.writeData);
    state.writePending = 0;
}

// The ring is as long as its mask says, and everything in it moves on by one word a pass.
void Dsp::SetAddress(const EffectAction& action) {
    uint16_t address = state.MADRS[action.MASA] + action.NXADR;
    if (action.ADREB) address += Signed<12>(state.ADRS);
    if (!action.TABLE) address = (address + state.MDEC_CT) & state.ringMask;
    state.ADDR = (address + state.ringOffset) & kAddressMask;
}

void Dsp::StartWrite(const EffectAction& action, int32_t value) {
    state.writePending = 1;
    state.writeData = action.NOFL ? value >> 8 : ToFloat(value);
}

void Dsp::EndPass() {
    state.mixsBank ^= 16;
    state.mixsFresh = 0xFFFF;
    --state.MDEC_CT;
    TakeMixs();
}

}  // namespace trevask::sound
