// How the slots play. In each of the 32 steps of a sample seven stages work, each on another slot,
// so that a slot's own sample is done six steps after its pitch.
#include "runtime/sound/slots.h"

#include <algorithm>
#include <array>
#include <bit>
#include <utility>

#include "runtime/sound/chip.h"

namespace trevask::sound {
namespace {

constexpr uint32_t kRamMask = 0x7FFFF;
constexpr uint32_t kStackMask = 63;
constexpr uint32_t kFractionBits = 14;
constexpr uint32_t kFraction = (1 << kFractionBits) - 1;
constexpr uint8_t kLeastModulation = 5;
constexpr uint8_t kNoRateScale = 15;
constexpr uint32_t kFullVolume = 15;

// How an envelope's level moves at each rate: by one of eight steps in turn, every 2^shift samples.
struct EnvelopeRate {
    uint32_t shift;
    uint32_t mask;
    uint8_t steps[8];
};

constexpr std::array<EnvelopeRate, 64> MakeEnvelopeRates() {
    constexpr uint8_t kSlow[4][8] = {{0, 1, 0, 1, 0, 1, 0, 1},
                                     {0, 1, 0, 1, 1, 1, 0, 1},
                                     {0, 1, 1, 1, 0, 1, 1, 1},
                                     {0, 1, 1, 1, 1, 1, 1, 1}};
    constexpr uint8_t kFast[4][8] = {{1, 1, 1, 1, 1, 1, 1, 1},
                                     {1, 1, 1, 2, 1, 1, 1, 2},
                                     {2, 1, 2, 1, 2, 1, 2, 1},
                                     {1, 2, 2, 2, 1, 2, 2, 2}};
    std::array<EnvelopeRate, 64> rates = {};
    for (uint32_t r = 0; r < rates.size(); ++r) {
        EnvelopeRate& rate = rates[r];
        rate.shift = r < 44 ? 12 - r / 4 : 1;
        rate.mask = (1u << rate.shift) - 1;
        for (uint32_t i = 0; i < 8 && r >= 2; ++i) {
            rate.steps[i] = r < 48 ? kSlow[r % 4][i] : r < 60 ? kFast[r % 4][i] << (r - 48) / 4 : 8;
        }
    }
    return rates;
}

constexpr std::array<EnvelopeRate, 64> kEnvelopeRates = MakeEnvelopeRates();

// The waves of both LFOs, by a phase of 0 to 255.
int32_t PitchWave(uint8_t wave, uint8_t phase, uint32_t noise) {
    switch (wave) {
        case kWaveSaw: return static_cast<int8_t>(phase) & ~1;
        case kWaveSquare: return phase < 128 ? 126 : -128;
        case kWaveTriangle: {
            const uint8_t turned = phase + 64;
            return (turned < 128 ? 2 * turned : 2 * turned ^ 0x1FE) - 128;
        }
        default: return static_cast<int32_t>(noise & 0xFE) - 128;
    }
}

uint32_t LevelWave(uint8_t wave, uint8_t phase, uint32_t noise) {
    switch (wave) {
        case kWaveSaw: return phase & 0xFE;
        case kWaveSquare: return phase < 128 ? 0 : 0xFE;
        case kWaveTriangle: return phase < 128 ? 2 * phase : 2 * phase ^ 0x1FE;
        default: return noise & 0xFE;
    }
}

// Played backwards, a slot counts its samples down from the loop's start.
uint16_t Turned(const Slot& slot) { return -slot.reverse; }

void TickLfo(Slot& slot) {
    if (++slot.lfoCounter >= slot.lfoPeriod) {
        slot.lfoCounter = 0;
        ++slot.lfoStep;
    }
    if (slot.lfoReset) slot.lfoStep = 0;
}

constexpr uint16_t kAttackStart = 0x280;

// The envelope's state decides whether a slot sounds: a key that is still down starts no new note.
void Trigger(Slot& slot) {
    if (slot.keyOn != (slot.egState == kRelease)) return;
    if (!slot.keyOn) return slot.EnterState(kRelease);
    slot.EnterState(kAttack);
    slot.playing = 1;
    slot.egLevel = slot.egOutput = slot.attackSkip ? 0 : kAttackStart;
    slot.position = slot.lastPhase = slot.phase = 0;
    slot.modOffset = 0;
    slot.reverse = slot.looped = 0;
    slot.current = slot.next = slot.out = 0;
}

void Advance(Slot& slot) {
    if (slot.source == kSourceMemory && !slot.playing) return;
    slot.position += slot.lastPhase >> kFractionBits;
    if (!slot.looped) {
        if (static_cast<uint16_t>(slot.position + 1) <= slot.loopStart) return;
        slot.looped = 1;
        if (slot.loopMode != kLoopReverse) return;
        slot.position -= slot.loopStart + slot.loopEnd;
        slot.reverse = 1;
        return;
    }
    const bool toStart = slot.reverse && slot.loopMode >= kLoopReverse;
    const uint16_t next = (slot.position ^ Turned(slot)) + 1;
    const bool beyond = next > (toStart ? slot.loopStart : slot.loopEnd);
    if (beyond == (slot.reverse != 0)) return;
    const uint32_t length = slot.loopEnd - slot.loopStart;
    switch (slot.loopMode) {
        case kLoopOff: slot.playing = slot.reverse = slot.looped = 0; break;
        case kLoopForward: slot.position += slot.reverse ? length : -length; break;
        case kLoopReverse: slot.position -= length; break;
        case kLoopAlternating:
            slot.position += slot.reverse ? 2 * slot.loopStart : -2 * slot.loopEnd;
            slot.reverse ^= 1;
            break;
    }
}

// The sample at a position, moved by the modulation. `fraction` is the slot whose phase decides
// whether the move reaches the next sample.
int16_t ReadSample(const Dsp& ram, uint32_t effectSteps, const Slot& slot, uint16_t position,
                   const Slot& fraction) {
    int32_t offset = position;
    if (slot.modOffset != 0) {
        const uint32_t steps =
            ((fraction.lastPhase ^ Turned(fraction)) >> 8 & 0x3E) + 2 * (slot.modOffset & 0x1F);
        offset += (slot.modOffset >> 5) + static_cast<int32_t>(steps >> 6);
    }
    const auto sample = static_cast<uint32_t>((offset & slot.addressMask) << 15 >> 15);
    if (slot.pcm8) return ram.ByteAfter(effectSteps, (slot.startAddress + sample) & kRamMask) << 8;
    return ram.WordAfter(effectSteps, (slot.startAddress + 2 * sample) & (kRamMask - 1));
}

void Level(Slot& slot) {
    if (slot.source == kSourceMemory && !slot.playing) return;
    slot.attenuation =
        std::min<uint32_t>(slot.amOut + slot.egOutput + 4 * slot.totalLevel, kSilence);
}

// Each 64 units halve the sample; between two halvings it falls in a straight line.
void Attenuate(Slot& slot) {
    if (slot.source == kSourceMemory && !slot.playing) {
        slot.out = slot.egOutput >= kStoppedFrom ? 0 : slot.signMask;
    } else if (!slot.soundDirect) {
        const int32_t factor = 127 - (slot.attenuation & 63);
        slot.out = slot.out * factor >> (7 + (slot.attenuation >> 6));
    }
}

// With a scale, the envelopes of high notes run faster than those of low ones.
uint32_t EnvelopeStep(const Slot& slot, uint32_t sample) {
    uint32_t rate = slot.egRate;
    if (slot.keyRateScale != kNoRateScale) {
        rate += std::clamp(slot.keyRateScale + slot.SignedOctave(), 0, 15);
    }
    const EnvelopeRate& steps = kEnvelopeRates[std::min<uint32_t>(2 * rate, 63)];
    return (sample & steps.mask) == 0 ? steps.steps[sample >> steps.shift & 7] : 0;
}

void MoveEnvelope(Slot& slot, uint32_t step) {
    const bool held = slot.egBypass || (slot.egHold && slot.egState == kAttack);
    slot.egOutput = held ? 0 : slot.egLevel;
    if (slot.egRate == 0) step = 0;
    if (slot.egState == kAttack) {
        const bool full = slot.egLevel == 0;
        if (!full && !slot.attackSkip) slot.egLevel -= (step * (slot.egLevel + 1) + 15) / 16;
        if (slot.loopLink ? slot.looped : full) slot.EnterState(kDecay1);
        return;
    }
    if (slot.egState == kDecay1 && slot.egLevel >> 5 == slot.decayLevel) slot.EnterState(kDecay2);
    slot.egLevel = std::min<uint32_t>(slot.egLevel + step, kSilence);
}

// Nothing but the LFO of such a slot changes until it is written to or keyed on.
bool Rests(const Slot& slot) {
    return !slot.playing && slot.source == kSourceMemory && slot.egState == kRelease &&
           slot.egLevel == kSilence && slot.egOutput == kSilence && slot.out == 0 &&
           slot.lastPhase == 0 && !slot.reverse && !slot.looped &&
           slot.modLevel < kLeastModulation && slot.amDepth == 0 && slot.amOut == 0;
}

// Whenever a sample ends, these two are between their envelope and their level. What is written to
// their registers then must find them as they would be there.
constexpr uint32_t kNeverRest = 3u << 27;

// The noise moves on by one bit a step. Each new one comes from two others, so that 12 are known at
// once.
uint64_t ComingNoise(uint64_t noise) {
    for (uint32_t i = 0; i < kSlots; i += 12) {
        noise |= ((noise >> i ^ noise >> (i + 5)) & 0xFFF) << (i + 17);
    }
    return noise;
}

int32_t AtMasterVolume(int32_t mix, uint32_t volume) {
    if (volume == 0) return 0;
    const uint32_t less = kFullVolume - volume;
    int32_t scaled = mix * 256 >> less / 2;
    if (less % 2 != 0) scaled -= scaled >> 2;
    return std::clamp(scaled >> 8, -0x8000, 0x7FFF);
}

}  // namespace

// `before` gives the slot that so many steps ago was at its first stage.
template <typename Before>
inline void Chip::Step(uint32_t i, Before before) {
    Slot& done = before(6);
    if (!done.stackWriteInhibit) stack[(stackPos + i - 6) & kStackMask] = done.out;
    const int32_t sent = done.inputLevel == 0 ? 0 : done.out * 16 >> (7 - done.inputLevel);
    dsp.Send(done.inputSelect, sent);

    // Bit 6 stands for the slot at its first stage, bit 0 for the one that is done.
    const uint32_t working = std::rotr(awake, static_cast<int>(i) - 6) & 0x7F;
    if (working != 0) {
        RunStages(i, before, working);
    } else {
        TickLfo(before(0));
    }

    if (done.out != 0) Mix(done.out, done.directLevel, done.directPan);
    if (done.number < Dsp::kOutputs) {
        Mix(dsp.Outputs()[done.number], done.effectLevel, done.effectPan);
    }
    if (done.number == kSlots - 1) {
        Finish();
        dsp.BeginPass();
    }
}

template <typename Before>
inline void Chip::RunStages(uint32_t i, Before before, uint32_t working) {
    const auto works = [working](uint32_t stage) { return (working >> (6 - stage) & 1) != 0; };
    const uint32_t noiseNow = NoiseAfter(i + 1);
    works(0) ? Pitch(before(0), noiseNow) : TickLfo(before(0));
    if (works(1)) {
        Modulate(before(1), stackPos + i);
        Advance(before(1));
    }
    if (works(3)) Envelope(before(3), noiseNow);
    if (works(4)) Level(before(4));
    if (works(5)) Attenuate(before(5));
    if (works(6) && !keyOnLatched && Rests(before(6))) {
        awake &= ~(1u << before(6).number) | kNeverRest;
    }
    if (works(2)) {
        FetchCurrent(before(2), 4 * i + 1);
        FetchNext(before(2), before(1), 4 * i + 3, noiseNow);
    }
}

inline void Chip::Modulate(Slot& slot, uint32_t position) {
    if (slot.modLevel < kLeastModulation) return;
    slot.modInputX = stack[(position + slot.modXSelect - 1) & kStackMask];
    slot.modInputY = stack[(position + slot.modYSelect - 1) & kStackMask];
}

inline void Chip::Pitch(Slot& slot, uint32_t noiseNow) {
    if (keyOnLatched) Trigger(slot);
    int32_t offset = 0;
    if (slot.pmDepth != 0) {
        const int32_t wave = PitchWave(slot.pmWave, slot.lfoStep, noiseNow);
        offset = (wave >> (7 - slot.pmDepth)) * (slot.frequency >> 4) >> 6;
    }
    TickLfo(slot);
    slot.lastPhase = 0;
    if (!slot.playing) return;
    slot.lastPhase = slot.phase;
    const uint32_t step = static_cast<uint32_t>(slot.frequency + offset) << (slot.octave ^ 8) >> 4;
    slot.phase = (slot.phase & kFraction) + step;
}

inline void Chip::FetchCurrent(Slot& slot, uint32_t effectSteps) const {
    if (slot.source != kSourceMemory || !slot.playing) return;
    slot.modOffset = 0;
    if (slot.modLevel >= kLeastModulation) {
        const uint32_t sum = (slot.modInputX + slot.modInputY) << 5 & 0x7FFFFC0;
        slot.modOffset = static_cast<int16_t>(sum >> (16 - slot.modLevel));
    }
    slot.current = ReadSample(dsp, effectSteps, slot, slot.position ^ Turned(slot), slot);
}

inline void Chip::FetchNext(Slot& slot, const Slot& neighbour, uint32_t effectSteps,
                            uint32_t noiseNow) const {
    if (slot.source == kSourceMemory) {
        if (!slot.playing) return;
        slot.next =
            ReadSample(dsp, effectSteps, slot, (slot.position ^ Turned(slot)) + 1, neighbour);
    } else {
        slot.current = slot.source == kSourceNoise ? noiseNow << 8 : 0;
    }
    slot.current ^= slot.signMask;
    slot.next ^= slot.signMask;
}

inline void Chip::Envelope(Slot& slot, uint32_t noiseNow) {
    slot.out = slot.current;
    if (slot.source == kSourceMemory && interpolate) {
        const int32_t fraction =
            (((slot.lastPhase ^ Turned(slot)) >> 8) + 2 * slot.modOffset) & 0x3F;
        slot.out += (slot.next - slot.current) * fraction >> 6;
    }
    slot.amOut = 0;
    if (slot.amDepth != 0) {
        slot.amOut = LevelWave(slot.amWave, slot.lfoStep, noiseNow) >> (7 - slot.amDepth);
    }
    const bool stopped = slot.egOutput >= kStoppedFrom && !slot.egBypass;
    // Not even the fastest envelope moves with every sample.
    const auto sample = static_cast<uint32_t>(sampleCount + 1);
    MoveEnvelope(slot, sample % 2 == 0 ? EnvelopeStep(slot, sample) : 0);
    if (stopped) slot.playing = slot.reverse = slot.looped = 0;
}

inline void Chip::Mix(int32_t sample, uint8_t level, uint8_t pan) {
    if (level == 0) return;
    const uint32_t shift = 7 - level;
    int32_t less = sample * 0x4000 >> (shift + (pan >> 1 & 7));
    if (pan & 1) less -= less >> 2;
    if ((pan & 15) == 15) less = 0;
    const uint32_t fullSide = pan >> 4 ^ 1;
    mix[fullSide] += sample >> shift;
    mix[fullSide ^ 1] += less >> 14;
}

void Chip::Finish() {
    const int32_t left = AtMasterVolume(mix[0], masterVolume);
    const int32_t right = AtMasterVolume(mix[1], masterVolume);
    mix = {};
    lastLeft = dac18 ? left * 4 : left;
    lastRight = dac18 ? right * 4 : right;
    int16_t discLeft = 0, discRight = 0;
    if (outputOn) {
        if (output) output(left, right);
        if (cddaSource && !cddaSource(discLeft, discRight)) discLeft = discRight = 0;
    }
    dsp.SetExternalInputs(discLeft, discRight);
}

void Chip::RunSample() {
    keyOnLatched = std::exchange(keyOnPending, 0);
    if (keyOnLatched) awake = ~0u;
    dsp.EndPass();
    noiseBits = ComingNoise(noise);
    uint32_t i = 0;
    for (; i < 6; ++i) {
        Step(i, [&](uint32_t steps) -> Slot& { return slots[(i - steps) % kSlots]; });
    }
    for (; i < kSlots; ++i) {
        Slot* const first = &slots[i];
        Step(i, [first](uint32_t steps) -> Slot& { return *(first - steps); });
    }
    noise = NoiseAfter(kSlots);
    stackPos = (stackPos + kSlots) & kStackMask;
    EndSample();
}

}  // namespace trevask::sound
