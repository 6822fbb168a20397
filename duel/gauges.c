// The fighters' strength, and the round's clock.
#include "calls.h"

extern const i8 time_steps[16];
extern i8 time_counter;

void GaugeSet(u32* r) { r[0] = r[5] = save.fullGauge[(i32)r[4] >= 1]; }

void Gauge(u32* r) { r[0] = (u32)fighters[(i32)r[4] >= 1].gauge; }

// The fighter at r12 takes the damage in r4. r3 says by which entry: 0 a hit, 1 other damage.
void TakeDamage(u32* r) {
    union Fighter* const fighter = (union Fighter*)r[12];
    const i32 damage = (i32)r[4];
    fighter->hitFlags &= ~1;
    fighter->lastDamage = (u16)damage;
    if (game.clock <= 0) {
        r[0] = 0x1E04;
        r[1] = (u32)game.clock;
        return;
    }
    const u8 status = (u8)(fighter->flags >> 8);
    if (status & 8) {
        r[0] = status;
        r[1] = r[12] + 2;
        return;
    }
    if (r[3] == 0) fighter->hitDamage = (u16)damage;
    if (fighter->damageHeldBack) {
        r[0] = 0x1DB1;
        r[1] = fighter->damageHeldBack;
        return;
    }
    const i32 gauge = fighter->gauge;
    if (damage < gauge) {
        fighter->gauge = (i16)(gauge - damage);
        r[1] = 0;
    } else {
        fighter->flags |= DOWN;
        fighter->gauge = 0;
        r[1] = r[12] + 2;
    }
    r[3] = (u32)fighter->gauge;
    r[0] = 0x54;
}

void CountTimeTaken(u32* r) {
    time_counter = (i8)(time_counter < 1 ? 15 : time_counter - 1);
    game.timeTaken += (u32)time_steps[time_counter];
    r[0] = AddressOf(time_steps);
    r[6] = AddressOf(&time_counter);
    r[7] = AddressOf(&game.timeTaken);
}

void RoundClock(u32* r) {
    if (game.control & FIGHT_HELD) return;
    if (game.clockControl & 1) {
        if (game.clock < 1) {
            game.flags |= TIME_IS_UP;
            r[6] = (u32)game.clock;
            r[7] = AddressOf(&game.clock);
            return;
        }
        --game.clock;
        CallShowClock(r);
    }
    if (game.clockControl & 2) CountTimeTaken(r);
}
