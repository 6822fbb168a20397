#include "tests/support/disc_writer.h"

#include <algorithm>
#include <cstdio>
#include <string_view>

#include "common/files.h"
#include "tests/support/append_numbers.h"

namespace support {
namespace {

using Bytes = std::vector<uint8_t>;

constexpr uint32_t kUserDataSize = 2048;
constexpr uint32_t kSectorSize = 2352;

std::string Numbered(const char* format, size_t number) {
    char text[64];
    std::snprintf(text, sizeof text, format, number);
    return text;
}

void Append(Bytes& to, const Bytes& part) { to.insert(to.end(), part.begin(), part.end()); }

Bytes WholeSectors(Bytes audio) {
    audio.resize((audio.size() + kSectorSize - 1) / kSectorSize * kSectorSize);
    return audio;
}

// The data track as it stands on a disc, each sector with its mark and its address. The codes for
// error correction are left out: images are read without them.
Bytes RawDataTrack(const Disc& disc) {
    constexpr uint8_t kSync[12] = {0, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 0};
    constexpr uint32_t kLeadIn = 150;
    const auto decimal = [](uint32_t value) {
        return static_cast<uint8_t>(value / 10 * 16 + value % 10);
    };
    const Bytes userData = DataTrack(disc);
    Bytes raw;
    for (uint32_t sector = 0; sector < userData.size() / kUserDataSize; ++sector) {
        const uint32_t time = sector + kLeadIn;
        raw.insert(raw.end(), std::begin(kSync), std::end(kSync));
        raw.insert(raw.end(),
                   {decimal(time / 75 / 60), decimal(time / 75 % 60), decimal(time % 75), 1});
        const auto data = userData.begin() + sector * kUserDataSize;
        raw.insert(raw.end(), data, data + kUserDataSize);
        raw.resize((sector + 1) * kSectorSize);
    }
    return raw;
}

std::string Time(size_t sectors) {
    return Numbered("%02zu:", sectors / 75 / 60) + Numbered("%02zu:", sectors / 75 % 60) +
           Numbered("%02zu", sectors % 75);
}

std::string SheetFile(const std::filesystem::path& path) {
    return "FILE \"" + path.filename().string() + "\" BINARY\n";
}

std::string SheetTrack(size_t number, std::string_view type, size_t start) {
    return Numbered("  TRACK %02zu ", number) + std::string(type) + "\n    INDEX 01 " +
           Time(start) + "\n";
}

}  // namespace

bool WriteIso(const Disc& disc, const std::filesystem::path& path) {
    return ostrel::ReplaceFile(path, DataTrack(disc));
}

bool WriteCue(const Disc& disc, const std::filesystem::path& path) {
    const std::filesystem::path bin = std::filesystem::path(path).replace_extension(".bin");
    Bytes tracks = RawDataTrack(disc);
    std::string sheet = SheetFile(bin) + SheetTrack(1, "MODE1/2352", 0);
    for (size_t i = 0; i < disc.audio.size(); ++i) {
        sheet += SheetTrack(i + 2, "AUDIO", tracks.size() / kSectorSize);
        Append(tracks, WholeSectors(disc.audio[i]));
    }
    return ostrel::ReplaceFile(bin, tracks) && ostrel::ReplaceFile(path, sheet);
}

bool WriteCueOfTracks(const Disc& disc, const std::filesystem::path& path) {
    const std::filesystem::path iso = std::filesystem::path(path).replace_extension(".iso");
    std::string sheet = SheetFile(iso) + SheetTrack(1, "MODE1/2048", 0);
    bool written = WriteIso(disc, iso);
    for (size_t i = 0; i < disc.audio.size(); ++i) {
        std::filesystem::path bin = std::filesystem::path(path).replace_extension();
        bin += Numbered("-%02zu.bin", i + 2);
        sheet += SheetFile(bin) + SheetTrack(i + 2, "AUDIO", 0);
        written = written && ostrel::ReplaceFile(bin, WholeSectors(disc.audio[i]));
    }
    return written && ostrel::ReplaceFile(path, sheet);
}

bool WriteChd(const Disc& disc, const std::filesystem::path& path) {
    constexpr uint32_t kFrameSize = kSectorSize + 96;  // a sector and its subchannels
    constexpr uint32_t kHunkSize = 8 * kFrameSize;
    constexpr uint32_t kHeaderSize = 124;
    constexpr uint32_t kTrackAlignment = 4;

    Bytes frames;
    std::vector<std::string> metadata;
    const auto add = [&](const Bytes& track, const char* type) {
        const size_t count = track.size() / kSectorSize;
        metadata.push_back(Numbered("TRACK:%zu ", metadata.size() + 1) + "TYPE:" + type +
                           " SUBTYPE:NONE " + Numbered("FRAMES:%zu ", count) +
                           "PREGAP:0 PGTYPE:MODE1 PGSUB:NONE POSTGAP:0");
        for (size_t i = 0; i < count; ++i) {
            const auto sector = track.begin() + i * kSectorSize;
            frames.insert(frames.end(), sector, sector + kSectorSize);
            frames.resize(frames.size() + kFrameSize - kSectorSize);
        }
        const size_t padded = (count + kTrackAlignment - 1) / kTrackAlignment * kTrackAlignment;
        frames.resize(frames.size() + (padded - count) * kFrameSize);
    };
    add(RawDataTrack(disc), "MODE1_RAW");
    for (const Bytes& audio : disc.audio) {
        // Samples stand here with their high byte first.
        Bytes swapped = WholeSectors(audio);
        for (size_t i = 0; i < swapped.size(); i += 2) std::swap(swapped[i], swapped[i + 1]);
        add(swapped, "AUDIO");
    }
    const size_t hunks = (frames.size() + kHunkSize - 1) / kHunkSize;

    const size_t metadataStart = kHeaderSize + 4 * hunks;
    Bytes chd = {'M', 'C', 'o', 'm', 'p', 'r', 'H', 'D'};
    AppendBig(chd, kHeaderSize, 4);
    AppendBig(chd, 5, 4);            // version
    chd.resize(chd.size() + 4 * 4);  // no compression
    AppendBig(chd, frames.size(), 8);
    AppendBig(chd, kHeaderSize, 8);  // of the map of hunks
    AppendBig(chd, metadataStart, 8);
    AppendBig(chd, kHunkSize, 4);
    AppendBig(chd, kFrameSize, 4);
    chd.resize(kHeaderSize);  // no digests

    size_t metadataSize = 0;
    for (const std::string& text : metadata) metadataSize += 16 + text.size() + 1;
    const size_t firstHunk = (metadataStart + metadataSize + kHunkSize - 1) / kHunkSize;
    for (size_t hunk = 0; hunk < hunks; ++hunk) AppendBig(chd, firstHunk + hunk, 4);
    for (const std::string& text : metadata) {
        const bool last = &text == &metadata.back();
        const size_t size = text.size() + 1;
        AppendBig(chd, 0x43485432, 4);  // "CHT2", a track
        AppendBig(chd, 1, 1);
        AppendBig(chd, size, 3);
        AppendBig(chd, last ? 0 : chd.size() + 8 + size, 8);
        chd.insert(chd.end(), text.c_str(), text.c_str() + size);
    }
    chd.resize(firstHunk * kHunkSize);
    Append(chd, frames);
    chd.resize((firstHunk + hunks) * kHunkSize);
    return ostrel::ReplaceFile(path, chd);
}

}  // namespace support
