#pragma once

// Arithmetic that both the guest and the host compile, so that their results can be compared.

typedef unsigned int Word;
typedef unsigned long long DoubleWord;

static inline Word NextRandom(Word* state) {
    *state ^= *state << 13;
    *state ^= *state >> 17;
    *state ^= *state << 5;
    return *state;
}

static inline Word RandomOfAnySize(Word* state) {
    const Word value = NextRandom(state);
    return value >> (NextRandom(state) & 31);
}

static inline Word Quotients(Word a, Word b) {
    const int numerator = (int)a;
    const int divisor = (int)b == -1 ? 3 : (int)b;
    return (a / b) ^ (a % b) ^ (Word)(numerator / divisor) ^ (Word)(numerator % divisor);
}

static inline DoubleWord LongShifts(DoubleWord value, int count) {
    return (value << count) ^ (value >> (63 - count)) ^ (DoubleWord)((long long)value >> count);
}

static inline Word MixedArithmetic(Word* state) {
    const Word a = RandomOfAnySize(state);
    const Word b = RandomOfAnySize(state) | 1;
    const DoubleWord product = (DoubleWord)a * b + (DoubleWord)((long long)(int)a * (int)b);
    const DoubleWord shifted = LongShifts(product, (int)(NextRandom(state) & 63));
    return (Word)(shifted >> 32) ^ (Word)shifted ^ Quotients(a, b) ^ Quotients(~a, 0u - b);
}
