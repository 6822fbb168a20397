// Which VRAM banks each layer may read. A line's memory accesses go round in eight slots (four at
// the higher resolutions), and the cycle pattern registers give each slot of each bank to a layer's
// pattern names or characters.
#include <algorithm>
#include <bit>
#include <cstring>

#include "runtime/video/vdp2_registers.h"

namespace trevask::video {
namespace {

constexpr uint32_t kCyclePatterns = 0x10 / 2;
constexpr uint8_t kCpuAccess = 14;
constexpr uint8_t kRotationNames = 2, kRotationCharacters = 3;

// Character reads that a dot row of a cell takes, by colour count.
constexpr uint8_t kReads[5] = {1, 2, 4, 4, 8};

// The slots in which a layer has its accesses, bit i = slot Ti.
struct Slots {
    uint8_t names = 0, characters = 0;
    uint8_t bankNames[4] = {}, bankCharacters[4] = {};
};

struct Patterns {
    uint8_t codes[4][8];  // 0 to 3 = pattern names of NBG0 to NBG3, 4 to 7 = their characters.
    uint32_t count;
    Slots layers[4];
};

bool BankInUse(const Vdp2Regs& regs, uint32_t bank) {
    return bank % 2 == 0 || (bank == 1 ? regs.splitA : regs.splitB);
}

// An undivided VRAM is one bank, ruled by its first half's settings.
uint32_t RulingBank(const Vdp2Regs& regs, uint32_t bank) {
    return BankInUse(regs, bank) ? bank : bank - 1;
}

// At the higher resolutions, a bitmap whose second VRAM is read later than the first comes from
// there one cell late.
void DelayBitmap(LayerRegs& layer, const Slots& slots, uint32_t slot, uint32_t bank) {
    if (slots.characters == 0 || slots.bankCharacters[bank] != 0) return;
    const uint32_t first = std::countr_zero(slots.characters);
    const bool firstInA = ((slots.bankCharacters[0] | slots.bankCharacters[1]) >> first & 1) != 0;
    if (slot > first && firstInA != (bank < 2)) layer.characterShift[bank] = 8;
}

Patterns Collect(Vdp2Regs& regs, const uint16_t* words) {
    Patterns patterns;
    const bool highResolution = (regs.horizontalMode & 6) != 0;
    patterns.count = highResolution ? 4 : 8;
    for (uint32_t slot = 0; slot < patterns.count; ++slot) {
        for (uint32_t bank = 0; bank < 4; ++bank) {
            const uint16_t word = words[kCyclePatterns + bank * 2 + slot / 4];
            const uint8_t code = word >> (12 - slot % 4 * 4) & 15;
            patterns.codes[bank][slot] = code;
            if (code > 7 || !BankInUse(regs, bank)) continue;
            Slots& slots = patterns.layers[code % 4];
            LayerRegs& layer = regs.layers[1 + code % 4];
            if (code < 4) {
                slots.names |= 1 << slot;
                slots.bankNames[bank] |= 1 << slot;
            } else {
                if (highResolution && layer.bitmap) DelayBitmap(layer, slots, slot, bank);
                slots.characters |= 1 << slot;
                slots.bankCharacters[bank] |= 1 << slot;
            }
        }
    }
    return patterns;
}

void CheckHighResolutionTiming(LayerRegs& layer, const Slots& slots) {
    static constexpr uint8_t kAllowed[2][4] = {{0x7, 0xE, 0xD, 0xB}, {0x7, 0xE, 0xC, 0x8}};
    const uint8_t allowed = kAllowed[layer.cell2x2][std::countr_zero(slots.names)];
    const bool late = slots.characters < slots.names || (slots.characters & allowed) == 0;
    if (late) std::fill_n(layer.lateNames, 4, 1);
}

void CheckTiming(LayerRegs& layer, const Slots& slots) {
    // The slots in which characters can follow the pattern name read in slot T0 to T7.
    static constexpr uint8_t kAllowed[8] = {0xF7, 0xEF, 0xCF, 0x8F, 0x0F, 0x0E, 0x0C, 0x08};
    const int nameSlot = std::countr_zero(slots.names);
    const bool nameFirst = nameSlot < std::countr_zero(slots.characters);
    const uint8_t allowed = kAllowed[nameSlot];
    const int reads = std::popcount<uint8_t>(slots.characters & allowed);
    for (uint32_t bank = 0; bank < 4; ++bank) {
        const uint8_t characters = slots.bankCharacters[bank];
        const uint8_t names = slots.bankNames[bank];
        if (characters == 0 || (characters & allowed) != 0) continue;
        if (reads >= kReads[layer.colorCount] && names == 0) continue;

        const bool early = (characters & 0xF0) == 0;
        if (nameFirst && early) {
            const bool inTime = names != 0 && (characters & kAllowed[std::countr_zero(names)]) != 0;
            if (!inTime) std::fill_n(layer.characterShift, 4, 8);
        } else if (early || !layer.cell2x2) {
            std::fill_n(layer.lateNames, 4, 1);
        }
    }
}

void GrantBank(Vdp2Regs& regs, const Patterns& patterns, uint32_t bank) {
    const uint8_t use = regs.bankUse[RulingBank(regs, bank)];
    const bool forRbg1 = regs.rbg1On && bank >= 2;
    const bool forRbg0 = regs.rbg0On && !forRbg1;
    LayerRegs& rbg0 = regs.Layer(kRbg0);
    rbg0.nameBanks[bank] = forRbg0 && use == kRotationNames;
    rbg0.characterBanks[bank] = forRbg0 && use == kRotationCharacters;

    const bool taken = forRbg1 || (regs.rbg0On && use != 0);
    for (uint32_t n = 0; n < 4; ++n) {
        LayerRegs& layer = regs.layers[1 + n];
        const uint32_t reads = kReads[layer.colorCount];
        const uint32_t found = std::popcount(patterns.layers[n].characters);
        const bool granted = !taken && regs.nbgOn[n] && reads <= patterns.count && found >= reads;
        const uint8_t* codes = patterns.codes[bank];
        auto holds = [&](uint8_t code) {
            return std::find(codes, codes + patterns.count, code) != codes + patterns.count;
        };
        layer.nameBanks[bank] = granted && holds(n);
        layer.characterBanks[bank] =
            granted && (holds(4 + n) || (layer.bitmap && holds(kCpuAccess)));
    }
    if (regs.rbg1On) {
        regs.Layer(kNbg0).nameBanks[bank] = bank == 3;
        regs.Layer(kNbg0).characterBanks[bank] = bank == 2;
    }
}

}  // namespace

void Vdp2Regs::AccessCycle(const uint16_t* words) {
    for (LayerRegs& layer : layers) {
        std::memset(layer.lateNames, 0, sizeof layer.lateNames);
        std::memset(layer.characterShift, 0, sizeof layer.characterShift);
    }
    const Patterns patterns = Collect(*this, words);
    for (uint32_t n = rbg1On ? 1 : 0; n < 4; ++n) {
        LayerRegs& layer = layers[1 + n];
        const Slots& slots = patterns.layers[n];
        if (layer.bitmap || slots.names == 0 || slots.characters == 0) continue;
        if (n < 2 && (slots.names & 1) != 0) continue;
        if (patterns.count == 4) {
            CheckHighResolutionTiming(layer, slots);
        } else {
            CheckTiming(layer, slots);
        }
    }
    for (uint32_t bank = 0; bank < 4; ++bank) GrantBank(*this, patterns, bank);
    for (uint32_t bank = 0; bank < 4; ++bank) {
        const uint32_t ruling = RulingBank(*this, bank);
        for (LayerRegs& layer : layers) {
            layer.nameBanks[bank] = layer.nameBanks[ruling];
            layer.characterBanks[bank] = layer.characterBanks[ruling];
            layer.lateNames[bank] = layer.lateNames[ruling];
            layer.characterShift[bank] = layer.characterShift[ruling];
        }
        coefficientBank[bank] = bankUse[ruling] == 1;
    }
}

}  // namespace trevask::video
