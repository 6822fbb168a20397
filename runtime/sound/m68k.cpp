#include "runtime/sound/m68k.h"

#include <algorithm>
#include <iterator>

#include "runtime/archive.h"

namespace trevask::sound {

void M68K::Reset(bool hard) {
    if (hard) {
        pendingLevel = 0;
        std::fill(std::begin(D), std::end(D), 0);
        std::fill(std::begin(A), std::end(A), 0);
    }
    A[7] = uint32_t{bus.Read16(0)} << 16 | bus.Read16(2);
    PC = uint32_t{bus.Read16(4)} << 16 | bus.Read16(6);
    otherSP = 0;
    C = V = Z = N = X = 0;
    S = 1;
    T = 0;
    mask = 7;
    stopped = 0;
}

// Waits like a stopped processor; the instructions come with the interpreter.
uint32_t M68K::Step() { return 4; }

void M68K::Serialize(Archive& archive) {
    archive.Tag(0x4D36384B);
    for (uint32_t& data : D) archive.Value(data);
    for (uint32_t& address : A) archive.Value(address);
    archive.Value(otherSP);
    archive.Value(PC);
    for (uint8_t* field : {&C, &V, &Z, &N, &X, &S, &T, &mask, &stopped}) archive.Value(*field);
    archive.Value(pendingLevel);
}

}  // namespace trevask::sound
