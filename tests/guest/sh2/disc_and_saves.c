// A disc's start-up program. It finds DATA.BIN and reads it through the CD block, changes the
// clock, and keeps a save that counts the runs. At the end r8 holds the file's CRC-32, r9 the
// number of this run and r10 the blankings counted meanwhile; r9 is 0 when something went wrong.

#include "disc_drive.h"

typedef u32 (*Function)(u32, u32, u32, u32);

#define SYSTEM(address) (*(Function*)(address))

static volatile u32 blankings;

static void CountBlanking(void) { ++blankings; }

static u32 AddToCrc(u32 crc, u32 size) {
    for (u32 i = 0; i < size; ++i) {
        crc ^= sector[i];
        for (int bit = 0; bit < 8; ++bit) crc = crc & 1 ? crc >> 1 ^ 0xEDB88320 : crc >> 1;
    }
    return crc;
}

static u32 ReadFile(void) {
    const u32 size = FindFile("DATA.BIN");
    if (size > BUFFER_SECTORS * SECTOR_SIZE) {
        while (!(CD(HIRQ) & BUFFER_FULL)) continue;
    }
    u32 crc = ~0u;
    for (u32 read = 0; read < size; read += SECTOR_SIZE) {
        NextSector();
        crc = AddToCrc(crc, size - read < SECTOR_SIZE ? size - read : SECTOR_SIZE);
    }
    return ~crc;
}

// Counts the runs in the backup memory. 0 when the save is not what it should be.
static u32 CountRun(u32 crc) {
    enum { WRITE = 4, READ = 5, VERIFY = 8 };
    static u32 library[11], devices[3];
    static struct {
        char name[12], comment[11];
        u8 language;
        u32 date, size;
        u32 blocks;
    } record = {"RUNS", "counted", 0, 0, 8, 0};
    u32 save[2] = {crc, 0};
    SYSTEM(0x06000358)(0, (u32)library, (u32)devices, 0);
    const u32 found = ((Function)library[READ])(0, (u32)record.name, (u32)save, 0);
    if (save[0] != crc || (found != 0 && found != 5)) return 0;
    ++save[1];
    if (((Function)library[WRITE])(0, (u32)&record, (u32)save, 0) != 0) return 0;
    if (((Function)library[VERIFY])(0, (u32)record.name, (u32)save, 0) != 0) return 0;
    return save[1];
}

__attribute__((section(".text._start"))) void _start(void) {
    SYSTEM(0x06000300)(0x40, (u32)CountBlanking, 0, 0);
    SYSTEM(0x06000344)(~1u, 0, 0, 0);
    SYSTEM(0x06000320)(1, 0, 0, 0);
    const u32 crc = ReadFile();
    SYSTEM(0x06000320)(0, 0, 0, 0);
    const u32 run = CountRun(crc);

    register u32 r8 __asm__("r8") = crc;
    register u32 r9 __asm__("r9") = run;
    register u32 r10 __asm__("r10") = blankings;
    for (;;) __asm__ volatile("" : : "r"(r8), "r"(r9), "r"(r10));
}
