#pragma once

// Prints how many million instructions a second both interpreters run of the guest programs, and
// how many qemu, which translates them, makes of the same.
void BenchInterpreters();
