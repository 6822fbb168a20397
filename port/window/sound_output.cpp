#include "port/window/sound_output.h"

#include <SDL3/SDL.h>
#include <cstdio>
#include <utility>

#include "runtime/machine/machine.h"

namespace port {

SoundOutput::SoundOutput() {
    constexpr SDL_AudioSpec kFormat = {SDL_AUDIO_S16, 2, trevask::machine::kSampleRate};
    stream =
        SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &kFormat, nullptr, nullptr);
    if (stream == nullptr) {
        std::fprintf(stderr, "Audio: %s\n", SDL_GetError());
        return;
    }
    SDL_ResumeAudioStreamDevice(stream);
}

SoundOutput::~SoundOutput() { SDL_DestroyAudioStream(stream); }

void SoundOutput::Add(int16_t left, int16_t right) {
    if (stream == nullptr) return;
    samples.push_back(left);
    samples.push_back(right);
}

void SoundOutput::Play() {
    constexpr int kMostQueued = 35'279;  // Bytes: a fifth of a second.
    const int size = static_cast<int>(samples.size() * sizeof samples[0]);
    if (size != 0 && (!surplus || SDL_GetAudioStreamQueued(stream) <= kMostQueued)) {
        SDL_PutAudioStreamData(stream, samples.data(), size);
    }
    samples.clear();
}

void SoundOutput::SetMuted(bool mute) {
    if (std::exchange(muted, mute) != mute) SDL_SetAudioStreamGain(stream, mute ? 0.0f : 1.0f);
}

}  // namespace port
