// Who can be chosen. Each has a file on the disc, with his name, colours and size.
#pragma once

#include "duel.h"

enum Cloth { SKIN, HAIR, SHIRT, TROUSERS, GLOVES, SHOES, UPPER_ARMOUR, LOWER_ARMOUR, CLOTHS };

struct Person {
    char name[12];
    u16 size;              // 65,536ths of the middle.
    u8 power, speed;       // 16ths of it.
    u8 colors[CLOTHS][3];  // Red, green and blue, up to 31.
};

enum { VESNA, DORRIK, MAZREN, BOLGAN = 4, TESSA, LILUNE, KIVOR = 9, PONDO, PEOPLE };

// The file of whom the player has chosen.
void MeetPerson(int player);
const struct Person* PersonOf(int player);
// Whether he can be chosen: some have to be unlocked.
int IsKnown(int character);
// The next or last one after him who is known.
int NextPerson(int character, int step);
