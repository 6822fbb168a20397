#include "port/media/mp3_music.h"

#include <algorithm>
#include <string_view>

namespace port {
namespace {

using Bytes = std::span<uint8_t>;

bool Has(Bytes bytes, size_t at, std::string_view mark) {
    return at + mark.size() <= bytes.size() && std::equal(mark.begin(), mark.end(), &bytes[at]);
}

// ID3v2, before the music.
Bytes WithoutFirstTag(Bytes file) {
    constexpr size_t kHeader = 10;
    if (file.size() < kHeader || !Has(file, 0, "ID3")) return file;
    size_t size = 0;  // Seven bits a byte.
    for (size_t i = 6; i < kHeader; ++i) size = size << 7 | (file[i] & 0x7F);
    const bool hasFooter = file[5] & 0x10;
    return file.subspan(std::min(file.size(), kHeader + size + (hasFooter ? kHeader : 0)));
}

// ID3v1 and, before it, APE.
Bytes WithoutLastTags(Bytes file) {
    constexpr size_t kId3 = 128, kApeFooter = 32;
    if (file.size() >= kId3 && Has(file, file.size() - kId3, "TAG")) {
        file = file.first(file.size() - kId3);
    }
    if (file.size() < kApeFooter || !Has(file, file.size() - kApeFooter, "APETAGEX")) return file;
    const uint8_t* footer = &file[file.size() - kApeFooter];
    size_t size = footer[12] | footer[13] << 8 | footer[14] << 16 | size_t{footer[15]} << 24;
    const bool hasHeader = footer[23] & 0x80;
    if (hasHeader) size += kApeFooter;
    return file.first(file.size() - std::min(size, file.size()));
}

}  // namespace

Mp3Music FindMp3Music(Bytes file) {
    constexpr uint32_t kDecoderDelay = 529;
    constexpr size_t kLongestNote = 192;
    const Bytes music = WithoutLastTags(WithoutFirstTag(file));
    if (music.size() < kLongestNote) return {music};
    const bool isLayer3 = music[0] == 0xFF && (music[1] & 0xE6) == 0xE2;
    if (!isLayer3) return {music};

    // The note stands in a frame of its own, which decodes to silence.
    const bool mpeg1 = music[1] & 0x08;
    const bool mono = (music[3] & 0xC0) == 0xC0;
    const uint32_t noteFrame = mpeg1 ? 1152 : 576;
    const size_t sideInfo = mpeg1 ? (mono ? 17 : 32) : (mono ? 9 : 17);
    const size_t note = 4 + sideInfo;
    if (!Has(music, note, "Info") && !Has(music, note, "Xing")) return {music};
    std::fill_n(&music[note], 4, uint8_t{0});

    // Four parts that may be missing, then the encoder's name and settings.
    constexpr size_t kPartSizes[] = {4, 4, 100, 4};
    size_t encoder = note + 8;
    for (int part = 0; part < 4; ++part) {
        if (music[note + 7] >> part & 1) encoder += kPartSizes[part];
    }
    if (music[encoder] == 0) return {music, noteFrame};
    const uint8_t* delays = &music[encoder + 21];  // Two numbers of 12 bits.
    const uint32_t before = delays[0] << 4 | delays[1] >> 4;
    const uint32_t after = (delays[1] & 0x0F) << 8 | delays[2];
    return {music, noteFrame + before + kDecoderDelay,
            std::max(after, kDecoderDelay) - kDecoderDelay};
}

}  // namespace port
