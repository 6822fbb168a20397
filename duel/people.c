#include "people.h"

#include "calls.h"

// File names, and those of the same people in other colours. Native code may put others in their
// places, and let more be chosen.
extern const char person_files[2][16][20];
extern const u16 people_to_choose;

static struct Person people[2];

void MeetPerson(int player) {
    const int inOtherColors = player == 1 && characters[0] == characters[1];
    Registers r = {0};
    r[4] = AddressOf(person_files[inOtherColors][characters[player]]);
    r[5] = AddressOf(&people[player]);
    CallLoadFile(r);
}

const struct Person* PersonOf(int player) { return &people[player]; }

int IsKnown(int character) {
    enum { ALWAYS_KNOWN = 8 };  // The save has a bit for each of the others.
    if (!person_files[0][character][0] || !(people_to_choose >> character & 1)) return 0;
    return character < ALWAYS_KNOWN || save.unlocked >> character & 1;
}

int NextPerson(int character, int step) {
    if (character >= PEOPLE) character = LILUNE;  // Her other clothes have numbers of their own.
    do {
        character = (character + step + PEOPLE) % PEOPLE;
    } while (!IsKnown(character));
    return character;
}
