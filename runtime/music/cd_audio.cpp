#include "runtime/music/cd_audio.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <utility>

#include "runtime/archive.h"

namespace trevask::music {
namespace {

constexpr uint32_t kFramesPerSector = kAudioSectorSize / 4;
constexpr int32_t kEndless = 15;

struct Player {
    int32_t state = kStopped;
    int32_t firstTrack = 0, lastTrack = 0;
    int32_t repeat = 0;  // Passes still to come after this one.
    int32_t track = 0;
    uint32_t sector = 0;  // The next one to read.
    uint32_t sectorCount = 0;
    uint32_t frame = kFramesPerSector;  // The next one of the buffer.
    uint8_t buffer[kAudioSectorSize] = {};
    uint64_t replacementIndex = 0;
    bool replacementLoop = false;
    bool finished = false;
};

Player g_player;
Disc g_disc;
Replacement g_replacement;

uint32_t AudioSectors(int track) { return g_disc.audioSectors ? g_disc.audioSectors(track) : 0; }

// After a track's last sector: the next track or pass. False when nothing is left to play.
bool GoOn() {
    Player& player = g_player;
    if (player.track < player.lastTrack) {
        ++player.track;
    } else if (player.repeat > 0) {
        if (player.repeat < kEndless) --player.repeat;
        player.track = player.firstTrack;
    } else {
        player.state = kPaused;
        player.finished = true;
        return false;
    }
    player.sector = 0;
    player.sectorCount = AudioSectors(player.track);
    if (player.sectorCount == 0) player.state = kStopped;
    return player.sectorCount != 0;
}

bool ReadSector() {
    Player& player = g_player;
    if (player.sector >= player.sectorCount && !GoOn()) return false;
    if (!g_disc.readAudioSector ||
        !g_disc.readAudioSector(player.track, player.sector, player.buffer)) {
        std::fprintf(stderr, "trevask: the music stops: sector %u of track %d cannot be read\n",
                     player.sector, player.track);
        player.state = kStopped;
        return false;
    }
    ++player.sector;
    player.frame = 0;
    return true;
}

bool NextDiscFrame(int16_t& left, int16_t& right) {
    Player& player = g_player;
    if (player.frame >= kFramesPerSector && !ReadSector()) return false;
    const uint8_t* frame = player.buffer + 4 * player.frame++;
    std::memcpy(&left, frame, 2);
    std::memcpy(&right, frame + 2, 2);
    return true;
}

}  // namespace

void SetDisc(Disc disc) { g_disc = std::move(disc); }

void SetReplacement(Replacement replacement) { g_replacement = std::move(replacement); }

bool IsAudioTrack(int track) { return AudioSectors(track) != 0; }

void Play(int track, int last, int repeat) {
    const uint32_t sectors = AudioSectors(track);
    if (sectors == 0) {
        Stop();
        return;
    }
    Player& player = g_player;
    player.state = kPlaying;
    player.firstTrack = player.track = track;
    player.lastTrack = std::max(track, last);
    player.repeat = repeat;
    player.sector = 0;
    player.sectorCount = sectors;
    player.frame = kFramesPerSector;
    player.replacementIndex = 0;
    player.replacementLoop = repeat > 0;
    player.finished = false;
}

void Stop() {
    g_player.state = kStopped;
    g_player.track = 0;
    g_player.frame = kFramesPerSector;
    g_player.finished = false;
}

void Pause() {
    if (g_player.state == kPlaying) g_player.state = kPaused;
}

void Resume() {
    if (g_player.state != kPaused || g_player.track == 0) return;
    g_player.state = kPlaying;
    g_player.finished = false;
}

int GetState() { return g_player.state; }

bool IsPlaying(int track, int last) {
    return g_player.state == kPlaying && g_player.firstTrack == track &&
           g_player.lastTrack == std::max(track, last);
}

int CurrentTrack() { return g_player.track; }

uint32_t CurrentSector() { return g_player.sector; }

bool Next(int16_t& left, int16_t& right) {
    Player& player = g_player;
    left = right = 0;
    if (player.state == kStopped) return false;
    // The disc goes on under a replacement, since the game follows its position.
    const bool played = player.state == kPlaying && NextDiscFrame(left, right);
    // A replacement may be longer than the tracks, so it outlasts them.
    if (!played && !player.finished) return false;
    if (!g_replacement.covers || !g_replacement.covers(player.firstTrack)) return played;
    if (g_replacement.sample && g_replacement.sample(player.firstTrack, player.replacementIndex,
                                                     player.replacementLoop, left, right)) {
        ++player.replacementIndex;
        return true;
    }
    left = right = 0;
    return played;
}

void Serialize(Archive& archive) {
    Player& player = g_player;
    archive.Tag(0x4D555349);  // MUSI
    archive.Value(player.state);
    archive.Value(player.firstTrack);
    archive.Value(player.lastTrack);
    archive.Value(player.repeat);
    archive.Value(player.track);
    archive.Value(player.sector);
    archive.Value(player.sectorCount);
    archive.Value(player.frame);
    archive.Bytes(player.buffer, sizeof player.buffer);
    archive.Value(player.replacementIndex);
    archive.Value(player.replacementLoop);
    archive.Value(player.finished);
    // The disc may be another image now, whose music ends elsewhere.
    if (!archive.saving) player.sectorCount = AudioSectors(player.track);
}

}  // namespace trevask::music
