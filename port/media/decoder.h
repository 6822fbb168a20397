// Sound files as floating-point samples, whatever their format.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>

namespace port {

// A frame is one sample of each channel; all positions count frames.
class Decoder {
  public:
    virtual ~Decoder() = default;
    virtual bool Seek(uint64_t frame) = 0;
    // Writes `channels` samples a frame, from -1 to 1. Fewer frames than asked for come only at the
    // end of the file.
    virtual uint64_t Read(float* out, uint64_t count) = 0;

    uint32_t rate = 0;
    uint32_t channels = 0;
    uint64_t frames = 0;                   // As the file has it, so it may be wrong.
    int64_t loopStart = -1, loopEnd = -1;  // -1 = the file names none.
};

// Ogg Vorbis, FLAC, WAV or MP3, told by the first bytes. Null when it is none of them.
std::unique_ptr<Decoder> OpenDecoder(const std::filesystem::path& path);

}  // namespace port
