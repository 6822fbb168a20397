#include "system_manager.h"

enum { INPUT = 0x01, COMMAND = 0x1F, OUTPUT = 0x21, BUSY = 0x63 };

void TellSystemManager(u8 command) {
    SYSTEM_MANAGER(BUSY) = 1;
    SYSTEM_MANAGER(COMMAND) = command;
    while (SYSTEM_MANAGER(BUSY) & 1) continue;
}

u32 ReadPad(void) {
    SYSTEM_MANAGER(INPUT) = 0;
    SYSTEM_MANAGER(INPUT + 2) = 0x0A;  // The pads, at once.
    SYSTEM_MANAGER(INPUT + 4) = 0xF0;
    TellSystemManager(READ_PADS);
    const u32 released = SYSTEM_MANAGER(OUTPUT + 4) << 8 | SYSTEM_MANAGER(OUTPUT + 6);
    return released ^ 0xFFFF;
}
