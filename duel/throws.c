// Who throws whom, and what waits to be done.
#include "calls.h"
#include "moves.h"

extern const u8* move_lists[];
extern const u8 entry_sizes[];

enum { OTHER_KIND = 16 };

static u32 KindOf(u32 request) { return request >> 24; }

// The first entry of the kind in r5 in the list of the move in r4.
void MoveRecord(u32* r) {
    const u8* entry = move_lists[r[4] & 0xFFF] + 8;
    i32 step = 4095, code;
    while ((code = (i8)*entry) != (i32)r[5]) {
        if (code == 0 || code == 8) {
            entry = 0;
            break;
        }
        step = (i8)entry_sizes[code];
        entry += step;
    }
    r[0] = r[4] = AddressOf(entry);
    r[1] = (u32)step;
    r[3] = (u32)code;
}

void PendingRequest(u32* r) {
    union Fighter* const fighter = (union Fighter*)r[12];
    const int isDue = fighter->queuedRequest && fighter->queuedFor == fighter->frame;
    if (fighter->throwRequest || isDue) {
        fighter->request = fighter->throwRequest ? fighter->throwRequest : fighter->queuedRequest;
        fighter->queuedRequest = 0;
        return;
    }
    const u32 kind = KindOf(fighter->request);
    if (kind == HASTEN) {
        fighter->frame += 3;
        fighter->request = 0;
    } else if (fighter->flags & DEAF && kind != 35 && kind != 13) {
        fighter->request = 0;
    } else if (fighter->request) {
        fighter->queuedRequest = 0;
    }
}

struct Throw {
    u32 kind, answer;
};

// In the order in which one goes before another.
static const struct Throw* FindThrow(u32 first, u32 second) {
    static const struct Throw kThrows[] = {
        {THROW, 0x28002000},
        {THROW_FROM_BEHIND, 0x26002000},
        {OTHER_KIND, 0x11000000},
        {THROW_LOW, 0x2C000000},
    };
    for (u32 i = 0; i < sizeof kThrows / sizeof *kThrows; ++i) {
        if (kThrows[i].kind == first || kThrows[i].kind == second) return &kThrows[i];
    }
    return 0;
}

static void Answer(u32* r, const struct Throw* found, union Fighter* thrower,
                   union Fighter* other) {
    r[4] = thrower->requestedMove;
    r[5] = THROWN_ENTRY;
    CallMoveRecord(r);
    const u8* const entry = (const u8*)r[0];
    r[9] = r[0];
    other->request = (u32) * (const i16*)(entry + 2) + found->answer;
    if (found->kind == THROW_FROM_BEHIND && !(other->moveFlags & GRABBED)) {
        r[12] = AddressOf(other);
        r[13] = AddressOf(thrower);
        CallGrabFighter(r);
        other->moveFlags |= GRABBED;
    }
    const i32 recovery = (i8)entry[1];
    other->power = (u8)(recovery + (other->moveFlags & BUSY ? recovery >> 2 : 0));
    other->moveFlags &= ~(u32)CANNOT_BE_HIT;
    const u32 facing = (thrower->moveFlags >> 9 ^ thrower->flags) & 0x40;
    other->flags = (other->flags & ~0x40u) | facing;
}

// The fighters are at r12 and r13.
void AnswerThrows(u32* r) {
    const u32 first = r[12], second = r[13];
    union Fighter* const a = (union Fighter*)first;
    union Fighter* const b = (union Fighter*)second;
    r[10] = first;
    r[11] = second;
    CallPendingRequest(r);
    r[12] = second;
    r[13] = first;
    CallPendingRequest(r);
    if (KindOf(a->throwRequest) != OTHER_KIND && KindOf(b->throwRequest) != OTHER_KIND) {
        const u32 kindA = KindOf(a->request), kindB = KindOf(b->request);
        const struct Throw* const found = FindThrow(kindA, kindB);
        r[7] = kindA;
        r[8] = kindB;
        if (found) {
            const int both = kindA == kindB;
            const int isB = both ? game.clock & 1 : kindB == found->kind;
            union Fighter* const thrower = isB ? b : a;
            union Fighter* const other = isB ? a : b;
            if (found->kind == THROW_LOW && other->flags & DOWN) {
                thrower->request = BEGIN_MOVE << 24;
                thrower->moveFlags &= ~(u32)BUSY;
            } else {
                Answer(r, found, thrower, other);
            }
        }
    }
    a->throwRequest = b->throwRequest = 0;
    r[12] = first;
    r[13] = second;
}
