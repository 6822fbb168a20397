#pragma once

// Prints how many million 68000 instructions a second the sound processor runs over the guest
// programs, and how many qemu, which translates them, makes of the same.
void BenchSoundProcessor();
