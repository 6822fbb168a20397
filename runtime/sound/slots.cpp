// How the slots play. In each of the 32 steps of a sample seven stages work, each on another slot,
// so that a slot's own sample is done six steps after its pitch. A slot's stages run here one after
// the other, which comes to the same: what it takes from others is kept until their step.
#include "runtime/sound/slots.h"

#include <algorithm>
#include <array>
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
uint32_t Turned(const Slot& slot) { return -uint32_t{slot.reverse}; }

bool Sounds(const Slot& slot) { return slot.playing || slot.source != kSourceMemory; }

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
    if (!Sounds(slot)) return;
    slot.position += slot.lastPhase >> kFractionBits;
    if (!slot.looped) {
        if (static_cast<uint16_t>(slot.position + 1) <= slot.loopStart) return;
        slot.looped = 1;
        if (slot.loopMode != kLoopReverse) return;
        slot.position -= slot.loopStart + slot.loopEnd;
        slot.reverse = 1;
        return;
    }
    const uint16_t next = (slot.position ^ Turned(slot)) + 1;
    if (slot.reverse) {
        if (next > (slot.loopMode >= kLoopReverse ? slot.loopStart : slot.loopEnd)) return;
    } else {
        if (next <= slot.loopEnd) return;
    }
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

// A position as the modulation moves it, in 17 bits with their sign. `fraction` is the slot whose
// phase decides whether the move reaches the next sample.
int32_t Modulated(const Slot& slot, int32_t position, const Slot& fraction) {
    const uint32_t steps =
        ((fraction.lastPhase ^ Turned(fraction)) >> 8 & 0x3E) + 2 * (slot.modOffset & 0x1F);
    const int32_t moved = position + (slot.modOffset >> 5) + static_cast<int32_t>(steps >> 6);
    return static_cast<int32_t>(static_cast<uint32_t>(moved) << 15) >> 15;
}

int16_t ReadSample(const Dsp& ram, uint32_t effectSteps, const Slot& slot, int32_t offset) {
    const uint32_t sample = offset & slot.addressMask;
    if (slot.pcm8) return ram.ByteAfter(effectSteps, (slot.startAddress + sample) & kRamMask) << 8;
    return ram.WordAfter(effectSteps, (slot.startAddress + 2 * sample) & (kRamMask - 1));
}

void Level(Slot& slot) {
    if (!Sounds(slot)) return;
    slot.attenuation =
        std::min<uint32_t>(slot.amOut + slot.egOutput + 4 * slot.totalLevel, kSilence);
}

// Each 64 units halve the sample; between two halvings it falls in a straight line.
void Attenuate(Slot& slot) {
    if (!Sounds(slot)) {
        slot.out = slot.egOutput >= kStoppedFrom ? 0 : slot.signMask;
    } else if (!slot.soundDirect) {
        const int32_t factor = 127 - (slot.attenuation & 63);
        slot.out = slot.out * factor >> (7 + (slot.attenuation >> 6));
    }
}

// With a scale, the envelopes of high notes run faster than those of low ones.
uint32_t EnvelopeStep(const Slot& slot, uint32_t sample) {
    // Not even the fastest one moves with every sample.
    if (sample % 2 != 0 || slot.egRate == 0) return 0;
    uint32_t rate = slot.egRate;
    if (slot.keyRateScale != kNoRateScale) {
        rate += std::clamp(slot.keyRateScale + slot.SignedOctave(), 0, 15);
    }
    const EnvelopeRate& steps = kEnvelopeRates[std::min<uint32_t>(2 * rate, 63)];
    return (sample & steps.mask) == 0 ? steps.steps[sample >> steps.shift & 7] : 0;
}

void Attack(Slot& slot, uint32_t step) {
    const bool full = slot.egLevel == 0;
    if (slot.egHold) slot.egOutput = 0;
    if (!full && !slot.attackSkip) slot.egLevel -= (step * (slot.egLevel + 1) + 15) / 16;
    if (slot.loopLink ? slot.looped : full) slot.EnterState(kDecay1);
}

void MoveEnvelope(Slot& slot, uint32_t sample) {
    const uint32_t step = EnvelopeStep(slot, sample);
    slot.egOutput = slot.egBypass ? 0 : slot.egLevel;
    if (slot.egState == kAttack) return Attack(slot, step);
    if (slot.egState == kDecay1 && slot.egLevel >> 5 == slot.decayLevel) slot.EnterState(kDecay2);
    if (step != 0) slot.egLevel = std::min<uint32_t>(slot.egLevel + step, kSilence);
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

bool IsInSample(int32_t step) { return step >= 0 && step < static_cast<int32_t>(kSlots); }

int32_t AtMasterVolume(int32_t mix, uint32_t volume) {
    if (volume == 0) return 0;
    const uint32_t less = kFullVolume - volume;
    int32_t scaled = mix * 256 >> less / 2;
    if (less % 2 != 0) scaled -= scaled >> 2;
    return std::clamp(scaled >> 8, -0x8000, 0x7FFF);
}

}  // namespace

// The first two stages of the slot that begins with a step, as far as they fall into this sample.
void Chip::Begin(int32_t step) {
    Slot& slot = slots[step % kSlots];
    const bool works = (awake >> step % kSlots & 1) != 0;
    if (IsInSample(step)) works ? Pitch(slot, step) : TickLfo(slot);
    if (!IsInSample(step + 1)) return;
    // The one that began six steps before is done, and others may be modulated by it.
    const Slot& done = slots[(step - 5) % kSlots];
    if (!done.stackWriteInhibit) stack[(stackPos + step - 5) & kStackMask] = done.out;
    if (!works) return;
    Modulate(slot, stackPos + step);
    Advance(slot);
}

// Its other stages. They need the next slot's first ones.
void Chip::End(int32_t step) {
    Slot& slot = slots[step % kSlots];
    const bool isDone = IsInSample(step + 6);
    if ((awake >> step % kSlots & 1) != 0) {
        if (IsInSample(step + 2)) Fetch(slot, slots[(step + 1) % kSlots], step + 2);
        if (IsInSample(step + 3)) Envelope(slot, step + 3);
        if (IsInSample(step + 4)) Level(slot);
        if (IsInSample(step + 5)) Attenuate(slot);
        if (isDone && !keyOnLatched && Rests(slot)) {
            awake &= ~(1u << step % kSlots) | kNeverRest;
        }
    }
    if (!isDone) return;
    dsp.Send(slot.inputSelect, slot.out * inputGains[step % kSlots] >> 3);
    outs[step % kSlots] = slot.out;
}

// The slots that begin with these steps. Calls would cost as much as many stages do.
template <int32_t from, int32_t to>
[[gnu::flatten]] void Chip::RunSlots() {
    for (int32_t step = from; step < to; ++step) {
        Begin(step + 1);
        End(step);
    }
}

void Chip::Modulate(Slot& slot, uint32_t position) {
    if (slot.modLevel < kLeastModulation) return;
    slot.modInputX = stack[(position + slot.modXSelect) & kStackMask];
    slot.modInputY = stack[(position + slot.modYSelect) & kStackMask];
}

void Chip::Pitch(Slot& slot, uint32_t step) {
    if (keyOnLatched) Trigger(slot);
    int32_t offset = 0;
    if (slot.pmDepth != 0) {
        const int32_t wave = PitchWave(slot.pmWave, slot.lfoStep, NoiseAfter(step + 1));
        offset = (wave >> (7 - slot.pmDepth)) * (slot.frequency >> 4) >> 6;
    }
    TickLfo(slot);
    if (!slot.playing) {
        slot.lastPhase = 0;
        return;
    }
    slot.lastPhase = slot.phase;
    slot.phase = (slot.phase & kFraction) +
                 (static_cast<uint32_t>(slot.frequency + offset) << (slot.octave ^ 8) >> 4);
}

void Chip::Fetch(Slot& slot, const Slot& neighbour, uint32_t step) const {
    if (slot.source == kSourceMemory) {
        if (!slot.playing) return;
        int32_t current = static_cast<uint16_t>(slot.position ^ Turned(slot));
        int32_t next = static_cast<uint16_t>(current + 1);
        slot.modOffset = 0;
        if (slot.modLevel >= kLeastModulation) {
            const uint32_t sum = (slot.modInputX + slot.modInputY) << 5 & 0x7FFFFC0;
            slot.modOffset = static_cast<int16_t>(sum >> (16 - slot.modLevel));
            current = Modulated(slot, current, slot);
            next = Modulated(slot, next, neighbour);
        }
        // Four effect steps run with each of these: the samples come after the first and the third.
        slot.current = ReadSample(dsp, 4 * step + 1, slot, current) ^ slot.signMask;
        slot.next = ReadSample(dsp, 4 * step + 3, slot, next) ^ slot.signMask;
    } else {
        slot.current =
            (slot.source == kSourceNoise ? NoiseAfter(step + 1) << 8 : 0) ^ slot.signMask;
        slot.next ^= slot.signMask;
    }
}

void Chip::Envelope(Slot& slot, uint32_t step) {
    slot.out = slot.current;
    if (slot.source == kSourceMemory && interpolate) {
        const int32_t fraction =
            (((slot.lastPhase ^ Turned(slot)) >> 8) + 2 * slot.modOffset) & 0x3F;
        slot.out += (slot.next - slot.current) * fraction >> 6;
    }
    slot.amOut = 0;
    if (slot.amDepth != 0) {
        slot.amOut =
            LevelWave(slot.amWave, slot.lfoStep, NoiseAfter(step + 1)) >> (7 - slot.amDepth);
    }
    const uint16_t before = slot.egOutput;
    MoveEnvelope(slot, sampleCount + 1);
    if (before >= kStoppedFrom && !slot.egBypass) slot.playing = slot.reverse = slot.looped = 0;
}

void Chip::UpdateSends(const Slot& slot) {
    directSends.Set(slot.number, slot.directLevel, slot.directPan);
    effectSends.Set(slot.number, slot.effectLevel, slot.effectPan);
    inputGains[slot.number] = slot.inputLevel == 0 ? 0 : 1 << slot.inputLevel;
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
    constexpr int32_t kLeftOver = 6;  // So many slots are done with the next sample.
    constexpr int32_t kDone = kSlots - kLeftOver;
    keyOnLatched = std::exchange(keyOnPending, 0);
    if (keyOnLatched) awake = ~0u;
    noiseBits = ComingNoise(noise);

    dsp.EndPass();
    RunSlots<-kLeftOver, 0>();
    directSends.Mix<kDone, kSlots>(outs, mix);
    Finish();

    // Most slots come and go within a sample, and need not ask where it ends.
    dsp.BeginPass();
    RunSlots<0, kDone>();
    RunSlots<kDone, kSlots>();
    directSends.Mix<0, kDone>(outs, mix);
    effectSends.Mix<0, Dsp::kOutputs>(dsp.Outputs(), mix);

    noise = NoiseAfter(kSlots);
    stackPos = (stackPos + kSlots) & kStackMask;
    EndSample();
}

}  // namespace trevask::sound
