#pragma once

// Prints how many million SH-2 instructions a second the interpreter carries out over the guest
// programs, and how many qemu, which translates them, makes of the same.
void BenchProcessor();
