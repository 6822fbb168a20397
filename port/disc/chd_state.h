#pragma once

#include <cstdint>
#include <filesystem>
#include <libchdr/chd.h>
#include <memory>
#include <mutex>
#include <vector>

#include "port/disc/disc_image.h"

namespace port {

// An open CHD: a row of hunks, each compressed as a whole. A hunk holds frames, each of them a
// sector of the disc with its subchannels.
class ChdState {
  public:
    // Nothing when the file cannot be read as the CHD of a compact disc.
    static std::unique_ptr<ChdState> Open(const std::filesystem::path& path);
    // Of a file that libchdr has opened; it is closed with the object.
    ChdState(ImageFile image, chd_file* chd);

    // The tracks that the image describes, placed on the disc. False when they make no sense.
    bool ReadTracks(std::vector<DiscImage::Track>& tracks, uint32_t& leadOut) const;

    // Samples of audio come out as on the disc, low byte first. Any thread may call.
    bool Read(uint64_t frame, uint32_t byte, uint32_t length, bool audio, uint8_t* out);

  private:
    struct Closer {
        void operator()(chd_file* file) const { chd_close(file); }
    };
    struct HunkSlot {
        int64_t hunk = -1;
        uint64_t lastUse = 0;
        std::vector<uint8_t> bytes;
    };

    const uint8_t* Hunk(uint64_t number);

    const ImageFile image;
    const std::unique_ptr<chd_file, Closer> chd;
    const chd_header& header;  // libchdr's own
    const uint32_t framesPerHunk;
    std::vector<HunkSlot> slots;
    uint64_t useCount = 0;
    std::mutex mutex;
};

}  // namespace port
