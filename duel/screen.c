#include "screen.h"

#include "demo/layers.h"

enum { ON = 0x80C3 };  // 704 dots in 448 lines, a half of them in each frame.

void StartScreen(void) {
    static const struct Setting kSettings[] = {
        {CYCA0L, 0xFF23},                                    // The names of both layers,
        {CYCB0L, 0xFF67},                                    // and their dots.
        {PNCN2, 0},       {PNCN3, 0},       {PLSZ, 0x0010},  // The writing is two pages wide.
        {MPABN2, 0x0000}, {MPCDN2, 0x0000}, {MPABN3, 0x0404}, {MPCDN3, 0x0404},
        {PRISA, 0x0505},  {PRINB, 0x0107},  {BGON, 0x000C},   SETTINGS_END,
    };
    VDP2(TVMD) = 0;
    ClearLayers();
    Set(kSettings);
}

void SwitchScreen(int on) { VDP2(TVMD) = on ? ON : 0; }
