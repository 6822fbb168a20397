// A program with a game's libraries at the places where the game has them. It loads DATA.BIN into
// the low work RAM, and from then on reads both pads once a frame. The libraries ask the hardware;
// where native code answers for them, the program must not notice.

#include "disc_drive.h"

#define SYSTEM(address) (*(void (**)(u32, u32))(address))
#define ROUTINE(address) ((u32(*)(u32, u32))(address))
#define GFS_OPEN ROUTINE(0x06044D78)
#define GFS_START ROUTINE(0x06045020)
#define GFS_POLL ROUTINE(0x06045394)
#define GFS_CLOSE ROUTINE(0x06045308)
#define SEND_COMMAND ROUTINE(0x06058934)
#define READ_PADS ROUTINE(0x0602BA24)

// The file library: one file at a time.

enum { FILE_DONE = 256, FILE_IDLE = 257, FILE_BUSY = 258, FILE_OPEN = 259 };

static struct {
    u32 size, status;
    u8* destination;
} file = {0, FILE_IDLE, 0};

u32 OpenFile(const char* name) {
    file.size = FindFile(name);
    file.status = FILE_OPEN;
    return 1;
}

u32 StartFile(u32 handle, const u32* request) {
    const u32 wanted = request[2] * request[3];
    file.destination = (u8*)request[1];
    if (wanted < file.size) file.size = wanted;
    file.status = FILE_BUSY;
    return handle - 1;
}

u32 PollFile(u32 handle) {
    if (handle != 1 || file.status != FILE_BUSY || !SectorWaits()) return file.status;
    NextSector();
    for (u32 i = 0; i < SECTOR_SIZE && file.size != 0; ++i, --file.size) {
        *file.destination++ = sector[i];
    }
    if (file.size == 0) file.status = FILE_DONE;
    return file.status;
}

u32 CloseFile(u32 handle) {
    file.status = FILE_IDLE;
    return handle - 1;
}

// The peripheral library. Its variables lie around the end of its work area.

#define MANAGER(offset) (*(volatile u8*)(0x20100000 + (offset)))
enum { IREG = 0x01, COMREG = 0x1F, OREG = 0x21, SR = 0x61, SF = 0x63 };
enum { SOUND_ON = 0x06, INTBACK = 0x10, RESET_ENABLE = 0x19 };
enum { ASKS_PADS = 0x00080000, AT_ONCE = 0x00020000, ASKS_STATUS = 0x01000000, CONTINUE = 0x80 };

u32 manager[10];
u8 pad_data[512 + 32];
extern u8 manager_status[20];
#define PAD_DATA_SIZE manager[0]
#define REQUEST manager[3]
#define BYTE_BEFORE_END(n) ((u8*)manager)[40 - (n)]

static void WaitForManager(void) {
    while (MANAGER(SF) & 1) continue;
}

static void TakeStatus(void) {
    static const u8 places[] = {0, 4, 5, 6, 7, 8, 9, 10, 12, 13, 14, 15, 16, 17, 18, 19};
    for (u32 i = 0; i < sizeof places; ++i) manager_status[places[i]] = MANAGER(OREG + 2 * i);
}

static void TakePads(void) {
    for (u32 i = 0; i < 32; ++i) pad_data[PAD_DATA_SIZE++] = MANAGER(OREG + 2 * i);
}

u32 SendCommand(const u8* command) {
    MANAGER(IREG) = (u8)(REQUEST >> 24);
    MANAGER(IREG + 2) = (u8)(REQUEST >> 16);
    MANAGER(IREG + 4) = (u8)(REQUEST >> 8);
    MANAGER(SF) = 1;
    MANAGER(COMREG) = command[0];
    WaitForManager();
    if (command[0] != INTBACK) return 0;
    if (REQUEST & ASKS_STATUS) {
        TakeStatus();
        MANAGER(IREG) = CONTINUE;
        WaitForManager();
    }
    TakePads();
    BYTE_BEFORE_END(6) = MANAGER(SR);
    BYTE_BEFORE_END(11) |= 0x80;
    return 0;
}

// The game's own reader of the pads.

struct Pad {
    u16 unused, now, pressed, before;
    u32 more[4];
} pads[2];

u32 ReadPads(void) {
    for (int player = 0; player < 2; ++player) {
        const u8* data = &pad_data[4 * player];
        struct Pad* pad = &pads[player];
        pad->before = pad->now;
        pad->now = (u16) ~(data[2] << 8 | data[3]);
        pad->pressed = pad->now & (u16)~pad->before;
    }
    return 0;
}

// The game.

static volatile u32 blankings;

static void CountBlanking(void) { ++blankings; }

static void Manager(u8 code) {
    const u8 command[4] = {code, 0, 4, 0};
    SEND_COMMAND((u32)command, 0);
}

static void LoadFile(const char* name, u32 destination) {
    const u32 request[4] = {0, destination, SECTOR_SIZE, 512};
    const u32 handle = GFS_OPEN((u32)name, 0);
    GFS_START(handle, (u32)request);
    while (GFS_POLL(handle, 0) != FILE_DONE) continue;
    GFS_CLOSE(handle, 0);
}

// What the test looks at.
static volatile struct {
    u32 loadedAt;  // in blankings; 0 = not yet
    u16 pads[2];
}* const results = (void*)0x002FFF00;

void main(void) {
    SYSTEM(0x06000300)(0x40, (u32)CountBlanking);
    SYSTEM(0x06000344)(~1u, 0);
    SYSTEM(0x06000320)(1, 0);
    Manager(RESET_ENABLE);
    Manager(SOUND_ON);
    LoadFile("DATA.BIN", 0x00200000);
    results->loadedAt = blankings + 1;

    REQUEST = ASKS_STATUS | ASKS_PADS | AT_ONCE;
    for (;;) {
        const u32 seen = blankings;
        while (blankings == seen) continue;
        PAD_DATA_SIZE = 0;
        Manager(INTBACK);
        READ_PADS(0, 0);
        for (int player = 0; player < 2; ++player) results->pads[player] = pads[player].now;
    }
}
