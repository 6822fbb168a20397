#include "sound.h"

#include "calls.h"
#include "demo/hardware.h"
#include "demo/sine.h"

#define SOUND_RAM ((volatile u16*)0x25A00000)
#define SOUND_CHIP(offset) ((volatile u16*)(0x25B00000 + (offset)))
// Where others leave a command for the driver, until it has taken it.
#define DRIVER_COMMAND (*(volatile u32*)0x25A03C20)

enum {
    SAMPLES = 0x10000,
    LENGTH = 6000,
    ROOM = 0x3000,
    SLOTS = 8,
    DISC_SLOT = 16,  // It and the next take the disc's own sound.
    KEY_ON = 0x1800,
    KEY_OFF = 0x1000,
    STOP_MUSIC = 0xA00001FF,
};

void Manager(u8 code);

static u32 noise = 1;

static int Noise(void) {
    noise = noise * 1664525 + 1013904223;
    return (i16)(noise >> 16);
}

// How each sound's parts mix: noise and two tones, in 16ths, with the tones' steps through a turn
// of 1024.
static const struct {
    u8 noise, first, second, dullness;
    u16 firstStep, secondStep, octave;
} kSounds[SOUNDS] = {
    [SWISH_SOUND] = {5, 0, 0, 3, 0, 0, 0x7800},  [BLOW_SOUND] = {8, 10, 0, 3, 7, 0, 0x7800},
    [HEAVY_SOUND] = {9, 14, 4, 4, 4, 9, 0x7000}, [GUARD_SOUND] = {3, 7, 6, 1, 41, 67, 0x7800},
    [FALL_SOUND] = {5, 14, 0, 5, 3, 0, 0x7000},  [CHIME_SOUND] = {0, 9, 5, 1, 40, 61, 0x7800},
    [GONG_SOUND] = {1, 8, 8, 2, 11, 17, 0x6800},
};

static void MakeSound(int sound) {
    volatile u16* to = SOUND_RAM + (SAMPLES + sound * ROOM) / 2;
    int dull = 0;
    for (int i = 0; i < LENGTH; ++i) {
        const int left = LENGTH - i, fade = left * left / (LENGTH * LENGTH / 256);
        // Blows drop in pitch.
        const int time = sound == BLOW_SOUND || sound == HEAVY_SOUND || sound == FALL_SOUND
                             ? i - i * (i >> 4) / 1100
                             : i;
        dull += (Noise() - dull) >> kSounds[sound].dullness;
        const int sum = dull / 2 * kSounds[sound].noise +
                        Sine(time * kSounds[sound].firstStep & 1023) * kSounds[sound].first +
                        Sine(time * kSounds[sound].secondStep & 1023) * kSounds[sound].second;
        to[i] = (u16)((sum >> 4) * fade >> 8);
    }
}

void StartSounds(void) {
    enum { SOUND_ON = 0x06, SOUND_OFF = 0x07 };
    // The sound processor has nothing to do but to wait.
    static const u16 kProgram[] = {0, 0x1000, 0, 0x0008, 0x60FE};
    Manager(SOUND_OFF);
    for (u32 i = 0; i < sizeof kProgram / sizeof *kProgram; ++i) SOUND_RAM[i] = kProgram[i];
    for (int sound = 0; sound < SOUNDS; ++sound) MakeSound(sound);
    DRIVER_COMMAND = 0;
    *SOUND_CHIP(0x400) = 0x000F;
    SOUND_CHIP(DISC_SLOT * 32)[11] = 0x00DF;
    SOUND_CHIP((DISC_SLOT + 1) * 32)[11] = 0x00CF;
    Manager(SOUND_ON);
}

void PlaySound(int sound) {
    static u32 next;
    const u32 start = (u32)(SAMPLES + sound * ROOM);
    volatile u16* const slot = SOUND_CHIP(next++ % SLOTS * 32);
    slot[0] = KEY_OFF;
    slot[1] = (u16)start;
    slot[2] = 0;
    slot[3] = LENGTH - 1;
    slot[4] = 0x001F;
    slot[5] = 0x001F;
    slot[6] = 0;
    slot[8] = kSounds[sound].octave;
    slot[11] = 0xE000;
    slot[0] = (u16)(KEY_ON | start >> 16);
}

void PlayMusic(int track) {
    enum { BY_TRACK = 2, FOR_EVER = 15 };
    const u32 request[] = {BY_TRACK, (u32)track << 24, BY_TRACK, (u32)track << 24, FOR_EVER << 24};
    Registers r = {0};
    r[4] = AddressOf(request);
    CallPlayTracks(r);
}

void StopMusic(void) {
    static const u32 kNowhere[3];
    Registers r = {0};
    r[4] = AddressOf(kNowhere);
    CallSeekTrack(r);
}

// What is called out, by the command in r4.
void SoundCommand(u32* r) { DRIVER_COMMAND = r[4]; }

void StageMusic(u32* r) {
    (void)r;
    PlayMusic(FIGHT_MUSIC);
}

void RunSoundDriver(void) {
    const u32 command = DRIVER_COMMAND;
    if (!command) return;
    DRIVER_COMMAND = 0;
    if (command == STOP_MUSIC) {
        StopMusic();
    } else if (command >> 16 == 0xA011) {
        PlaySound((command >> 8 & 0xFF) == 0x32 ? GONG_SOUND : CHIME_SOUND);
    }
}
