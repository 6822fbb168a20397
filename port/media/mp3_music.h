// Finds the music in an MP3 file, between tags and the silence that encoders put around it.
#pragma once

#include <cstdint>
#include <span>

namespace port {

struct Mp3Music {
    std::span<uint8_t> bytes;        // Without tags.
    uint64_t before = 0, after = 0;  // Silence, in samples of each channel.
};

// Wipes the encoder's note about that silence, since some releases of the decoder heed it too.
Mp3Music FindMp3Music(std::span<uint8_t> file);

}  // namespace port
