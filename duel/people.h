// Who can be chosen: names, colours and sizes.
#pragma once

#include "duel.h"

enum Cloth { SKIN, HAIR, SHIRT, TROUSERS, GLOVES, SHOES, UPPER_ARMOUR, LOWER_ARMOUR, CLOTHS };

struct Person {
    char name[12];
    u16 size;  // 65,536 for the middle; a little less for 0.
    u8 strength, unused;
    u8 colors[CLOTHS][3];  // Red, green and blue, up to 31.
};

enum { VESNA, DORRIK, MAZREN, KIVOR, BOLGAN, TESSA, LILUNE, PEOPLE = 16 };

const struct Person* PersonOf(int character);
