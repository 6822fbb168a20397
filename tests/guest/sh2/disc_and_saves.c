// A disc's start-up program. It finds DATA.BIN and reads it through the CD block, changes the
// clock, and keeps a save that counts the runs. At the end r8 holds the file's CRC-32, r9 the
// number of this run and r10 the blankings counted meanwhile; r9 is 0 when something went wrong.

typedef unsigned char u8;
typedef unsigned short u16;
typedef unsigned int u32;
typedef u32 (*Function)(u32, u32, u32, u32);

#define SYSTEM(address) (*(Function*)(address))
#define CD(offset) (*(volatile u16*)(0x25890000 + (offset)))
#define CD_DATA (*(volatile u16*)0x25818000)

enum { HIRQ = 0x08, CR1 = 0x18, CR2 = 0x1C, CR3 = 0x20, CR4 = 0x24 };
enum { DONE = 0x0001, BUFFER_FULL = 0x0008 };
enum { FIRST_SECTOR = 150, SECTOR_SIZE = 2048, BUFFER_SECTORS = 200 };

static volatile u32 blankings;
static u8 sector[SECTOR_SIZE];

static void CountBlanking(void) { ++blankings; }

static u32 Command(u32 cr1, u32 cr2, u32 cr3, u32 cr4) {
    CD(HIRQ) = (u16)~DONE;
    CD(CR1) = (u16)cr1;
    CD(CR2) = (u16)cr2;
    CD(CR3) = (u16)cr3;
    CD(CR4) = (u16)cr4;
    while (!(CD(HIRQ) & DONE)) continue;
    return CD(CR4);
}

static void Play(u32 first, u32 count) {
    Command(0x4800, 0, 0, 0);
    Command(0x1080 | first >> 16, first, 0x80 | count >> 16, count);
}

static void NextSector(void) {
    while (Command(0x5100, 0, 0, 0) == 0) continue;
    Command(0x6300, 0, 0, 1);
    for (u32 i = 0; i < SECTOR_SIZE; i += 2) {
        const u16 word = CD_DATA;
        sector[i] = word >> 8;
        sector[i + 1] = (u8)word;
    }
    Command(0x0600, 0, 0, 0);
}

static u32 Big(const u8* at) { return (u32)at[0] << 24 | at[1] << 16 | at[2] << 8 | at[3]; }

static int IsWanted(const u8* record) {
    static const u8 name[] = "DATA.BIN";
    for (u32 i = 0; i < sizeof name - 1; ++i) {
        if (record[33 + i] != name[i]) return 0;
    }
    return 1;
}

// The file's size, with its first sector played on; 0 when it is not there.
static u32 FindFile(void) {
    Play(FIRST_SECTOR + 16, 1);
    NextSector();
    Play(FIRST_SECTOR + Big(&sector[156 + 6]), 1);
    NextSector();
    for (const u8* record = sector; record[0] != 0; record += record[0]) {
        if (!IsWanted(record)) continue;
        const u32 size = Big(record + 14);
        Play(FIRST_SECTOR + Big(record + 6), (size + SECTOR_SIZE - 1) / SECTOR_SIZE);
        return size;
    }
    return 0;
}

static u32 AddToCrc(u32 crc, u32 size) {
    for (u32 i = 0; i < size; ++i) {
        crc ^= sector[i];
        for (int bit = 0; bit < 8; ++bit) crc = crc & 1 ? crc >> 1 ^ 0xEDB88320 : crc >> 1;
    }
    return crc;
}

static u32 ReadFile(void) {
    const u32 size = FindFile();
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
