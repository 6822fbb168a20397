// The parts of the console that the demo talks to.
#pragma once

typedef unsigned char u8;
typedef unsigned short u16;
typedef unsigned int u32;
typedef short s16;
typedef int s32;

#define VDP1_RAM ((volatile u16*)0x25C00000)
#define VDP1(offset) (*(volatile u16*)(0x25D00000 + (offset)))
#define VDP2_RAM ((volatile u16*)0x25E00000)
#define COLOR_RAM ((volatile u16*)0x25F00000)
#define VDP2(offset) (*(volatile u16*)(0x25F80000 + (offset)))
#define SYSTEM_MANAGER(offset) (*(volatile u8*)(0x20100000 + (offset)))

enum { WIDTH = 320, HEIGHT = 224 };
enum { VDP1_RAM_SIZE = 0x80000, VDP2_RAM_SIZE = 0x80000, COLOR_RAM_SIZE = 0x1000 };

// The VDP1.
enum { TVMR = 0x00, FBCR = 0x02, PTMR = 0x04, EWDR = 0x06, EWLR = 0x08, EWRR = 0x0A };

// The VDP2. Where the layers or windows have registers alike, they follow each other.
enum {
    TVMD = 0x00,
    RAMCTL = 0x0E,
    CYCA0 = 0x10,  // Two words for each bank of VRAM.
    CYCA1 = 0x14,
    CYCB0 = 0x18,
    CYCB1 = 0x1C,
    BGON = 0x20,
    SFSEL = 0x24,
    SFCODE = 0x26,
    CHCTLA = 0x28,
    CHCTLB = 0x2A,
    BMPNA = 0x2C,
    PNCN0 = 0x30,
    PNCN1 = 0x32,
    PNCN2 = 0x34,
    PNCN3 = 0x36,
    PNCR = 0x38,
    PLSZ = 0x3A,
    MPOFN = 0x3C,
    MPOFR = 0x3E,
    MPABN0 = 0x40,
    MPABRA = 0x50,
    SCXIN0 = 0x70,
    SCYIN0 = 0x74,
    ZMXIN0 = 0x78,
    ZMYIN0 = 0x7C,
    SCXIN1 = 0x80,
    SCYIN1 = 0x84,
    ZMXIN1 = 0x88,
    ZMYIN1 = 0x8C,
    SCXN2 = 0x90,
    SCYN2 = 0x92,
    SCXN3 = 0x94,
    SCYN3 = 0x96,
    SCRCTL = 0x9A,
    LSTA0 = 0xA0,
    LSTA1 = 0xA4,
    BKTA = 0xAC,
    RPMD = 0xB0,
    RPRCTL = 0xB2,
    KTCTL = 0xB4,
    KTAOF = 0xB6,
    RPTA = 0xBC,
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
    WCTLD = 0xD6,
    LWTA0 = 0xD8,
    LWTA1 = 0xDC,
    SPCTL = 0xE0,
    SDCTL = 0xE2,
    CRAOFA = 0xE4,
    CRAOFB = 0xE6,
    SFPRMD = 0xEA,
    PRISA = 0xF0,
    PRINA = 0xF8,
    PRINB = 0xFA,
    PRIR = 0xFC,
    CLOFEN = 0x110,
    CLOFSL = 0x112,
    COAR = 0x114,
    COBR = 0x11A,
    VDP2_REGISTERS = 0x120,
};

enum { VBLANK_IN = 0x40 };

// The system's own routines, reached through the words that it keeps in work RAM.
#define SYSTEM_ROUTINE(address) (*(void (**)(u32, u32))(address))
#define SetInterruptHandler SYSTEM_ROUTINE(0x06000300)
#define ChangeInterruptMask SYSTEM_ROUTINE(0x06000344)

static inline u16 Rgb(u32 red, u32 green, u32 blue) {
    return (u16)(0x8000 | blue << 10 | green << 5 | red);
}
