// Writes 2,000 results as big-endian words to its standard output, where it has one.

#include "arithmetic.h"

Word results[2000];

static void CallSystem(Word number, Word first, const void* second, Word third) {
    register Word r3 __asm__("r3") = number;
    register Word r4 __asm__("r4") = first;
    register const void* r5 __asm__("r5") = second;
    register Word r6 __asm__("r6") = third;
    __asm__ volatile("trapa #0x13" : : "r"(r3), "r"(r4), "r"(r5), "r"(r6) : "r0", "memory");
}

void _start(void) {
    Word state = 1;
    for (int i = 0; i < 2000; ++i) results[i] = MixedArithmetic(&state);
    CallSystem(4, 1, results, sizeof results);
    CallSystem(1, 0, 0, 0);
}
