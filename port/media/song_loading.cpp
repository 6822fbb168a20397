#include "port/media/song_loading.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

namespace port {
namespace {

constexpr uint32_t kFramesPerSector = DiscImage::kRawSectorSize / 4;

int16_t ToSample(float value) {
    return static_cast<int16_t>(std::lroundf(std::clamp(value, -32768.0f, 32767.0f)));
}

using StereoFrame = std::array<float, 2>;

// A decoder's frames one after another; a frame that was asked for makes those before it go.
class SourceFrames {
  public:
    explicit SourceFrames(Decoder& decoder)
        : decoder(decoder), samples(kReadLength * decoder.channels) {}

    // False when the source ends before it.
    bool Get(uint64_t frame, StereoFrame& out) {
        while (frame >= first + frames.size()) {
            if (!ReadOn()) return false;
        }
        out = frames[frame - first];
        return true;
    }

  private:
    static constexpr size_t kReadLength = 4096;

    bool ReadOn() {
        const size_t count = decoder.Read(samples.data(), kReadLength);
        if (count == 0) return false;
        // The last one stays: the next sample may lie between it and the first of the new.
        if (!frames.empty()) {
            first += frames.size() - 1;
            frames.erase(frames.begin(), frames.end() - 1);
        }
        const size_t right = decoder.channels > 1 ? 1 : 0;
        for (size_t i = 0; i < count; ++i) {
            const float* frame = &samples[i * decoder.channels];
            frames.push_back({frame[0], frame[right]});
        }
        return true;
    }

    Decoder& decoder;
    std::vector<float> samples;
    std::vector<StereoFrame> frames;
    uint64_t first = 0;
};

// In samples of a song, for a file of any rate.
uint64_t SongLength(const Decoder& decoder) {
    const double step = decoder.rate / double{kSongRate};
    const double length = std::floor(static_cast<double>(decoder.frames - 1) / step) + 1;
    return static_cast<uint64_t>(std::min(length, double{kLongestSong}));
}

}  // namespace

bool LoadedSong::Sample(uint64_t position, bool gameLoops, int16_t& left, int16_t& right) {
    const uint64_t length = Length();
    if (length == 0) return false;
    const bool loops =
        play.loop == LoopMode::kAsTheGameAsks ? gameLoops : play.loop == LoopMode::kAlways;
    if (loops) position = InLoop(position, length);
    if (position >= length || !Read(position, left, right)) return false;
    if (play.volume != 100) {
        const float factor = static_cast<float>(play.volume) / 100.0f;
        left = ToSample(left * factor);
        right = ToSample(right * factor);
    }
    return true;
}

uint64_t LoadedSong::InLoop(uint64_t position, uint64_t length) const {
    const uint64_t end = play.loopEnd != 0 && play.loopEnd < length ? play.loopEnd : length;
    if (position < end) return position;
    const uint64_t start = play.loopStart < end ? play.loopStart : 0;
    return start + (position - start) % (end - start);
}

FileSong::FileSong(std::unique_ptr<Decoder> decoder, const SongPlay& play)
    : LoadedSong(play), length(SongLength(*decoder)) {
    blocks.resize((length + kBlockLength - 1) / kBlockLength);
    thread = std::thread([this, decoder = std::move(decoder)] { Decode(*decoder); });
}

FileSong::~FileSong() {
    stop = true;
    thread.join();
}

void FileSong::Decode(Decoder& decoder) {
    constexpr uint64_t kPublishEvery = 1024;
    const double step = decoder.rate / double{kSongRate};
    SourceFrames source(decoder);
    const uint64_t expected = length;
    uint64_t i = 0;
    for (; i < expected && !stop.load(std::memory_order_relaxed); ++i) {
        const double position = static_cast<double>(i) * step;
        const auto frame = static_cast<uint64_t>(position);
        StereoFrame now, next;
        if (!source.Get(frame, now)) break;
        if (!source.Get(frame + 1, next)) next = now;

        Block& block = blocks[i / kBlockLength];
        if (!block) block = std::make_unique_for_overwrite<Block::element_type[]>(kBlockLength);
        const auto part = static_cast<float>(position - static_cast<double>(frame));
        for (int side = 0; side < 2; ++side) {
            const float value = (next[side] - now[side]) * part + now[side];
            block[i % kBlockLength][side] = ToSample(value * 32767.0f);
        }
        if ((i + 1) % kPublishEvery == 0) decoded.store(i + 1, std::memory_order_release);
    }
    if (i < expected) length = i;
    decoded.store(i, std::memory_order_release);
    done.store(true, std::memory_order_release);
}

bool FileSong::Read(uint64_t position, int16_t& left, int16_t& right) {
    while (position >= decoded.load(std::memory_order_acquire)) {
        // The last samples may have come between the two looks.
        if (done.load(std::memory_order_acquire)) {
            if (position >= decoded.load(std::memory_order_acquire)) return false;
            break;
        }
        std::this_thread::yield();
    }
    const auto& sample = blocks[position / kBlockLength][position % kBlockLength];
    left = sample[0];
    right = sample[1];
    return true;
}

DiscSong::DiscSong(const DiscImage& disc, const DiscImage::Track& track, const SongPlay& play)
    : LoadedSong(play), disc(disc), track(track) {}

uint64_t DiscSong::Length() const {
    return (uint64_t{track.last} - track.first + 1) * kFramesPerSector;
}

bool DiscSong::Read(uint64_t position, int16_t& left, int16_t& right) {
    const uint64_t wanted = position / kFramesPerSector;
    if (wanted != sectorNumber) {
        // A damaged sector is silent, and the music goes on after it.
        if (!disc.ReadRaw(track, static_cast<uint32_t>(wanted), sector.data())) sector.fill(0);
        sectorNumber = wanted;
    }
    const uint8_t* sample = &sector[position % kFramesPerSector * 4];
    std::memcpy(&left, sample, 2);
    std::memcpy(&right, sample + 2, 2);
    return true;
}

}  // namespace port
