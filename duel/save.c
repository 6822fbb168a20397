// The save in the console's backup memory.
#include "demo/hardware.h"
#include "scenes.h"

enum { SAVE_MARK = 0x4B4F5256, WRITE = 4, READ = 5, INTERNAL = 0 };

extern u32 backup_library[0x1000], backup_work[0x800];
static u32 devices[3];

struct Directory {
    char name[12], comment[11];
    u8 language;
    u32 date, size;
    u16 blocks;
};

static void StartLibrary(void) {
    ((void (*)(u32*, u32*, u32*)) * (u32*)0x06000358)(backup_library, backup_work, devices);
}

static void ResetSave(void) {
    for (u32* word = (u32*)&save; word < &save.end; ++word) *word = 0;
    save.fullGauge[0] = save.fullGauge[1] = 200;
    save.roundsToWin = 2;
    save.mark = SAVE_MARK;
}

static int ReadSave(void) {
    const u32 failed =
        ((u32(*)(u32, const char*, void*))backup_work[READ])(INTERNAL, "KORVAN_MAST", &save);
    return !failed && save.mark == SAVE_MARK && save.roundsToWin != 0;
}

void WriteSave(void) {
    const struct Directory directory = {"KORVAN_MAST", "DUEL", 0, 0, sizeof save, 0};
    ((u32(*)(u32, const struct Directory*, const void*, u32))backup_work[WRITE])(
        INTERNAL, &directory, &save, 0);
}

void LoadSave(void) {
    StartLibrary();
    if (!ReadSave()) {
        ResetSave();
        WriteSave();
        if (!ReadSave()) ResetSave();  // What is to be unlocked is found in a save that is read.
    }
    save.fullGauge[0] = save.fullGauge[1] = 200;
}
