#include "game/training/armour.h"

#include <array>

#include "game/guest_places.h"
#include "game/training/dummy.h"
#include "game/training/state.h"
#include "runtime/game_registry.h"
#include "runtime/guest.h"

namespace kr::training {
namespace {

using trevask::FeatureOn, trevask::Fighter, trevask::Guest, trevask::kFighters;

constexpr uint8_t kBothOff = Fighter::kUpperArmourOff | Fighter::kLowerArmourOff;

// The game's routines use registers that their caller here still needs.
void Dress(Guest& guest, int player, bool anew) {
    std::array<uint32_t, 15> registers;
    for (int i = 0; i < 15; ++i) registers[i] = guest.R(i);
    guest.R(4) = player;
    guest.Call(trevask::kDressFighter);
    if (anew) {
        guest.R(4) = player;
        guest.Call(trevask::kDressAnew);
    }
    for (int i = 0; i < 15; ++i) guest.R(i) = registers[i];
}

void SetArmour(Guest& guest, int player, uint8_t armour) {
    const uint32_t fighter = kFighters[player];
    const uint8_t before = guest.Read8(fighter + Fighter::kArmour);
    if (armour == before) return;
    guest.Write8(fighter + Fighter::kArmour, armour);
    const bool none = (armour & kBothOff) == kBothOff;
    guest.Change32(fighter + Fighter::kFlags, Fighter::kArmourless,
                   none ? Fighter::kArmourless : 0);

    uint32_t dress = guest.Read32(fighter + Fighter::kBodyDress), shown = 0;
    if (!(armour & Fighter::kUpperArmourOff)) {
        dress += guest.Read32(fighter + Fighter::kUpperDress);
        shown |= 0x00FF;
    }
    if (!(armour & Fighter::kLowerArmourOff)) {
        dress += guest.Read32(fighter + Fighter::kLowerDress);
        shown |= 0x7F00;
    }
    guest.Write32(fighter + Fighter::kDress, dress);
    const uint32_t character = guest.Read8(fighter + Fighter::kCharacter);
    const uint32_t mask = guest.Read32(trevask::kDressMasks + 4 * character);
    guest.Write16(fighter + Fighter::kDressMask, static_cast<uint16_t>(mask & shown));
    Dress(guest, player, before & ~armour & kBothOff);
}

}  // namespace

void SwitchArmour(Guest& guest) {
    const bool keep = FeatureOn("armour_keep"), offDummy = FeatureOn("armour_off_dummy");
    if (!keep && !offDummy && !FeatureOn("armour_off_both")) return;
    for (const int player : {0, 1}) {
        const uint32_t fighter = kFighters[player];
        const uint8_t armour = guest.Read8(fighter + Fighter::kArmour);
        if (keep) {
            guest.Write32(fighter + Fighter::kUpperArmourDamage, 0);
            guest.Write32(fighter + Fighter::kLowerArmourDamage, 0);
            SetArmour(guest, player, armour & 0xF0);
        } else if (!offDummy || player == DummyPlayer()) {
            SetArmour(guest, player, armour | kBothOff);
        }
    }
}

void RefillGauge(Guest& guest, int player) {
    constexpr uint32_t kMoment = 90;  // Frames after the last hit.
    const uint32_t fighter = kFighters[player];
    if (g_saved.damage[player].sinceHit != kMoment || !FeatureOn("gauge_refill")) return;
    if (guest.Read8(fighter + Fighter::kStatus) & Fighter::kDown) return;
    guest.Write16(fighter + Fighter::kGauge, guest.Read16(trevask::kFullGauges[player]));
}

}  // namespace kr::training
