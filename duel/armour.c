// What the fighters wear. It comes off when it has taken enough.
#include "body.h"
#include "calls.h"
#include "figures.h"
#include "people.h"

extern const u32 armour_masks[];

static void CountPieces(union Fighter* fighter) {
    u32 shown = 0;
    fighter->weight = fighter->parts[2];
    if (!(fighter->armourOff & UPPER_OFF)) {
        fighter->weight += fighter->parts[0];
        shown |= UPPER_SHOWN;
    }
    if (!(fighter->armourOff & LOWER_OFF)) {
        fighter->weight += fighter->parts[1];
        shown |= LOWER_SHOWN;
    }
    fighter->armourShown = (u16)(armour_masks[fighter->character] & shown);
}

// The body, colours and armour of the player in r4, as they now are.
void DressFighter(u32* r) {
    const int player = (int)r[4];
    union Fighter* const fighter = &fighters[player];
    const u8 both = UPPER_OFF | LOWER_OFF;
    if ((fighter->armourOff & both) == both) {
        fighter->flags |= ARMOURLESS;
    } else {
        fighter->flags &= ~(u32)ARMOURLESS;
    }
    CountPieces(fighter);
    SetRadii(player, PersonOf(player)->size * (METRE / 0x100) / 0x100);
    DyeClothes(player);
}

// The pieces that the player in r4 has on are whole again.
void DressAnew(u32* r) {
    union Fighter* const fighter = &fighters[r[4]];
    if (!(fighter->armourOff & UPPER_OFF)) fighter->armourDamage[0] = 0;
    if (!(fighter->armourOff & LOWER_OFF)) fighter->armourDamage[1] = 0;
}

void PutOnArmour(int player) {
    union Fighter* const fighter = &fighters[player];
    fighter->armour[0] = 70;
    fighter->armour[1] = 50;
    fighter->parts[0] = ONE / 16;
    fighter->parts[1] = ONE / 32;
    fighter->parts[2] = ONE;
    fighter->armourOff = 0;
    Registers r = {0};
    r[4] = (u32)player;
    CallDressFighter(r);
    CallDressAnew(r);
}
