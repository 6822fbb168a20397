// The parts of the console that the demo talks to.
#pragma once

typedef unsigned char u8;
typedef unsigned short u16;
typedef unsigned int u32;

#define VDP2_RAM ((volatile u16*)0x25E00000)
#define COLOR_RAM ((volatile u16*)0x25F00000)
#define VDP2(offset) (*(volatile u16*)(0x25F80000 + (offset)))

enum {
    TVMD = 0x00,
    RAMCTL = 0x0E,
    CYCA0L = 0x10,
    CYCB0L = 0x18,
    BGON = 0x20,
    CHCTLA = 0x28,
    PNCN1 = 0x32,
    MPOFN = 0x3C,
    MPABN1 = 0x44,
    MPCDN1 = 0x46,
    SCXIN1 = 0x80,
    SCYIN1 = 0x84,
    ZMXIN0 = 0x78,
    ZMYIN0 = 0x7C,
    ZMXIN1 = 0x88,
    ZMYIN1 = 0x8C,
    BKTAU = 0xAC,
    BKTAL = 0xAE,
    CRAOFA = 0xE4,
    PRINA = 0xF8,
};

enum { VBLANK_IN = 0x40 };

// The system's own routines, reached through the words that it keeps in work RAM.
#define SYSTEM_ROUTINE(address) (*(void (**)(u32, u32))(address))
#define SetInterruptHandler SYSTEM_ROUTINE(0x06000300)
#define ChangeInterruptMask SYSTEM_ROUTINE(0x06000344)

static inline u16 Rgb(u32 red, u32 green, u32 blue) {
    return (u16)(0x8000 | blue << 10 | green << 5 | red);
}
