// The chip that switches the other processors on and reads the pads.
#pragma once

#include "hardware.h"

enum {
    SECOND_PROCESSOR_ON = 0x02,
    SOUND_ON = 0x06,
    READ_PADS = 0x10,
};

enum { PAD_RIGHT = 0x8000, PAD_LEFT = 0x4000 };

void TellSystemManager(u8 command);
// The buttons of the first pad that are held.
u32 ReadPad(void);
