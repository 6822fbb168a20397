// The parts of the console that the demo talks to.
#pragma once

typedef unsigned char u8;
typedef unsigned short u16;
typedef unsigned int u32;

#define VDP1_RAM ((volatile u16*)0x25C00000)
#define VDP1(offset) (*(volatile u16*)(0x25D00000 + (offset)))
#define VDP2_RAM ((volatile u16*)0x25E00000)
#define COLOR_RAM ((volatile u16*)0x25F00000)
#define VDP2(offset) (*(volatile u16*)(0x25F80000 + (offset)))
// A signal sets a flag in the other processor's timer; writing 0 there clears it. It also
// interrupts, unless that is switched off.
#define SIGNAL_SECOND_PROCESSOR (*(volatile u16*)0x21000000)
#define TIMER_INTERRUPTS (*(volatile u8*)0xFFFFFE10)
#define TIMER_STATUS (*(volatile u8*)0xFFFFFE11)
#define SYSTEM_MANAGER(offset) (*(volatile u8*)(0x20100000 + (offset)))

enum {
    TVMR = 0x00,
    FBCR = 0x02,
    PTMR = 0x04,
    EWDR = 0x06,
    EWLR = 0x08,
    EWRR = 0x0A,
};

enum {
    TVMD = 0x00,
    RAMCTL = 0x0E,
    CYCA0L = 0x10,
    CYCA0U = 0x12,
    CYCA1L = 0x14,
    CYCA1U = 0x16,
    CYCB0L = 0x18,
    CYCB0U = 0x1A,
    CYCB1L = 0x1C,
    CYCB1U = 0x1E,
    BGON = 0x20,
    SFCODE = 0x26,
    CHCTLA = 0x28,
    CHCTLB = 0x2A,
    BMPNA = 0x2C,
    BMPNB = 0x2E,
    PNCN0 = 0x30,
    PNCN1 = 0x32,
    PNCN2 = 0x34,
    PNCN3 = 0x36,
    PNCR = 0x38,
    PLSZ = 0x3A,
    MPOFN = 0x3C,
    MPOFR = 0x3E,
    MPABN0 = 0x40,
    MPCDN0 = 0x42,
    MPABN1 = 0x44,
    MPCDN1 = 0x46,
    MPABN2 = 0x48,
    MPCDN2 = 0x4A,
    MPABN3 = 0x4C,
    MPCDN3 = 0x4E,
    MPABRA = 0x50,
    SCXIN0 = 0x70,
    SCYIN0 = 0x74,
    ZMXIN0 = 0x78,
    ZMXDN0 = 0x7A,
    ZMYIN0 = 0x7C,
    ZMYDN0 = 0x7E,
    SCXIN1 = 0x80,
    SCYIN1 = 0x84,
    ZMXIN1 = 0x88,
    ZMXDN1 = 0x8A,
    ZMYIN1 = 0x8C,
    ZMYDN1 = 0x8E,
    SCXN2 = 0x90,
    SCYN2 = 0x92,
    SCXN3 = 0x94,
    SCYN3 = 0x96,
    SCRCTL = 0x9A,
    LSTA0U = 0xA0,
    LSTA0L = 0xA2,
    LSTA1U = 0xA4,
    LSTA1L = 0xA6,
    BKTAU = 0xAC,
    BKTAL = 0xAE,
    RPMD = 0xB0,
    RPRCTL = 0xB2,
    KTCTL = 0xB4,
    KTAOF = 0xB6,
    RPTAU = 0xBC,
    RPTAL = 0xBE,
    WPSX0 = 0xC0,
    WPSY0 = 0xC2,
    WPEX0 = 0xC4,
    WPEY0 = 0xC6,
    WPSX1 = 0xC8,
    WPSY1 = 0xCA,
    WPEX1 = 0xCC,
    WPEY1 = 0xCE,
    WCTLA = 0xD0,
    WCTLB = 0xD2,
    WCTLC = 0xD4,
    LWTA0U = 0xD8,
    LWTA0L = 0xDA,
    LWTA1U = 0xDC,
    LWTA1L = 0xDE,
    SPCTL = 0xE0,
    SDCTL = 0xE2,
    CRAOFA = 0xE4,
    CRAOFB = 0xE6,
    SFPRMD = 0xEA,
    PRISA = 0xF0,
    PRISB = 0xF2,
    PRISD = 0xF6,
    PRINA = 0xF8,
    PRINB = 0xFA,
    PRIR = 0xFC,
    CLOFEN = 0x110,
    CLOFSL = 0x112,
    COAR = 0x114,
    COBR = 0x11A,
    VDP2_END = 0x120,
};

enum { SIGNALLED = 0x80 };  // In TIMER_STATUS.

enum { WIDTH = 320, HEIGHT = 224 };

enum { VBLANK_IN = 0x40 };

// The system's own routines, reached through the words that it keeps in work RAM.
#define SYSTEM_ROUTINE(address) (*(void (**)(u32, u32))(address))
#define SetInterruptHandler SYSTEM_ROUTINE(0x06000300)
#define ChangeInterruptMask SYSTEM_ROUTINE(0x06000344)

static inline u16 Rgb(u32 red, u32 green, u32 blue) {
    return (u16)(0x8000 | blue << 10 | green << 5 | red);
}
