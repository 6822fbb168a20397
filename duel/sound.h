// Blows and calls from the sound chip, and music from the disc.
#pragma once

#include "duel.h"

enum Sound {
    SWISH_SOUND,
    BLOW_SOUND,
    HEAVY_SOUND,
    GUARD_SOUND,
    FALL_SOUND,
    CHIME_SOUND,
    GONG_SOUND,
    SOUNDS
};

enum { TITLE_MUSIC = 2, FIGHT_MUSIC = 3, ENDING_MUSIC = 4 };

void StartSounds(void);
void PlaySound(int sound);
void PlayMusic(int track);
void StopMusic(void);
// Takes up what others have written for the sound driver.
void RunSoundDriver(void);
