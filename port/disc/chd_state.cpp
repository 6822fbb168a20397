#include "port/disc/chd_state.h"

#include <algorithm>
#include <cstdio>
#include <string>
#include <string_view>

namespace port {
namespace {

constexpr uint32_t kFrameSize = DiscImage::kRawSectorSize + 96;
constexpr uint32_t kTrackAlignment = 4;    // in frames
constexpr uint32_t kMostFrames = 1 << 20;  // more than twice the longest disc
constexpr uint32_t kMostMetadata = 256;

// A track in the words of the image's metadata. Lengths are in frames.
struct TrackText {
    int number = 0;
    char type[32] = "";
    int frames = 0, pregap = 0, postgap = 0;
    char pregapType[32] = "";

    bool Parse(const char* text) {
        // Nine digits fit an int, whatever the file says.
        const int fields = std::sscanf(text,
                                       "TRACK:%9d TYPE:%31s SUBTYPE:%*31s FRAMES:%9d PREGAP:%9d "
                                       "PGTYPE:%31s PGSUB:%*31s POSTGAP:%9d",
                                       &number, type, &frames, &pregap, pregapType, &postgap);
        return fields >= 3 && frames > 0 && pregap >= 0 && postgap >= 0;
    }

    bool PregapIsStored() const { return pregapType[0] == 'V'; }
    int StoredPregap() const { return PregapIsStored() ? std::min(frames, pregap) : 0; }
};

struct TrackType {
    std::string_view name;
    uint32_t sectorSize;
    uint32_t dataOffset;
    bool audio;
};

constexpr TrackType kTrackTypes[] = {
    {"MODE1", 2048, 0, false},          {"MODE1/2048", 2048, 0, false},
    {"MODE2/2048", 2048, 0, false},     {"MODE2_FORM1", 2048, 0, false},
    {"MODE1_RAW", 2352, 16, false},     {"MODE1/2352", 2352, 16, false},
    {"AUDIO", 2352, 16, true},          {"MODE2_RAW", 2352, 24, false},
    {"MODE2/2352", 2352, 24, false},    {"CDI/2352", 2352, 24, false},
    {"MODE2", 2336, 8, false},          {"MODE2/2336", 2336, 8, false},
    {"MODE2_FORM_MIX", 2336, 8, false},
};

const TrackType* FindType(std::string_view name) {
    const auto type = std::find_if(std::begin(kTrackTypes), std::end(kTrackTypes),
                                   [&](const TrackType& known) { return known.name == name; });
    return type == std::end(kTrackTypes) ? nullptr : type;
}

// A damaged list of metadata can run in a circle, so its end is not waited for.
std::vector<std::string> TrackTexts(chd_file* chd) {
    std::vector<std::string> texts;
    for (uint32_t index = 0; index < kMostMetadata; ++index) {
        char text[256] = "";
        uint32_t tag = 0;
        if (chd_get_metadata(chd, CHDMETATAG_WILDCARD, index, text, sizeof text - 1, nullptr, &tag,
                             nullptr) != CHDERR_NONE) {
            break;
        }
        if (tag == CDROM_TRACK_METADATA2_TAG || tag == CDROM_TRACK_METADATA_TAG) {
            texts.emplace_back(text);
        }
    }
    return texts;
}

uint64_t BigEndian(const uint8_t* bytes, int count) {
    uint64_t value = 0;
    for (int i = 0; i < count; ++i) value = value << 8 | bytes[i];
    return value;
}

// libchdr believes what a file says of its own size, so that is looked at first. The map of hunks
// stands at the end of most files, and with it every file that was cut short is told.
bool IsWholeDisc(const chd_header& header, const ImageFile& file) {
    if (header.hunkbytes < kFrameSize || header.hunkbytes % kFrameSize != 0) return false;
    if (uint64_t{header.totalhunks} * (header.hunkbytes / kFrameSize) > kMostFrames) return false;
    if (header.version < 5) return true;

    uint64_t mapSize = uint64_t{header.totalhunks} * 4;
    if (header.compression[0] != CHD_CODEC_NONE) {
        uint8_t size[4];
        if (!file.Read(static_cast<int64_t>(header.mapoffset), size, sizeof size)) return false;
        constexpr uint32_t kMapHeaderSize = 16;
        mapSize = kMapHeaderSize + BigEndian(size, sizeof size);
    }
    return header.mapoffset <= file.Size() && mapSize <= file.Size() - header.mapoffset;
}

// The map of hunks is believed as well, even where it leads past the end of the file or of a
// buffer. That of files older than version 5 is out of reach.
bool CanRead(const chd_header& header, uint64_t hunk, uint64_t fileSize) {
    if (header.version < 5) return true;
    if (header.compression[0] == CHD_CODEC_NONE) {
        return (BigEndian(header.rawmap + 4 * hunk, 4) + 1) * header.hunkbytes <= fileSize;
    }
    enum { kStored = 4, kSameAsEarlier = 5 };  // below are the four codecs of the header
    const uint8_t* entry = header.rawmap + 12 * hunk;
    const uint64_t length = BigEndian(entry + 1, 3), offset = BigEndian(entry + 4, 6);
    if (entry[0] == kSameAsEarlier) {
        return offset < hunk && header.rawmap[12 * offset] != kSameAsEarlier &&
               CanRead(header, offset, fileSize);
    }
    return entry[0] <= kStored && length <= header.hunkbytes && offset + length <= fileSize &&
           (entry[0] == kStored || header.compression[entry[0]] != CHD_CODEC_NONE);
}

}  // namespace

std::unique_ptr<ChdState> ChdState::Open(const std::filesystem::path& path) {
    const ImageFile image(path);
    chd_header header;
    if (!image.IsOpen() || chd_read_header(path.c_str(), &header) != CHDERR_NONE ||
        !IsWholeDisc(header, image)) {
        return nullptr;
    }
    chd_file* file = nullptr;
    if (chd_open(path.c_str(), CHD_OPEN_READ, nullptr, &file) != CHDERR_NONE) return nullptr;
    auto state = std::make_unique<ChdState>();
    state->chd.reset(file);
    state->fileSize = image.Size();
    state->hunkBytes = header.hunkbytes;
    state->framesPerHunk = header.hunkbytes / kFrameSize;
    state->hunkCount = header.totalhunks;
    return state;
}

bool ChdState::ReadTracks(std::vector<DiscImage::Track>& tracks, uint32_t& leadOut) const {
    int64_t sector = 0;  // on the disc
    int64_t frame = 0;   // in the image
    for (const std::string& text : TrackTexts(chd.get())) {
        TrackText track;
        if (!track.Parse(text.c_str())) return false;
        const TrackType* type = FindType(track.type);
        if (!type) return false;

        // The first track starts where discs start, whatever stands before it.
        if (tracks.empty()) sector = int64_t{DiscImage::kFirstSector} - track.pregap;
        const int storedPregap = track.StoredPregap();
        const int64_t first = sector + track.pregap;
        sector += int64_t{track.frames} + track.postgap;
        if (!track.PregapIsStored()) sector += track.pregap;
        if (first < DiscImage::kFirstSector || sector > kMostFrames) return false;

        tracks.push_back({.number = track.number,
                          .audio = type->audio,
                          .first = static_cast<uint32_t>(first),
                          .last = static_cast<uint32_t>(first + track.frames - storedPregap - 1),
                          .sectorSize = type->sectorSize,
                          .dataOffset = type->dataOffset,
                          .file = 0,
                          .offset = frame + storedPregap});
        frame += (track.frames + kTrackAlignment - 1) / kTrackAlignment * kTrackAlignment;
    }
    leadOut = static_cast<uint32_t>(sector);
    return !tracks.empty() && frame <= int64_t{framesPerHunk} * hunkCount;
}

bool ChdState::Read(uint64_t frame, uint32_t byte, uint32_t length, bool audio, uint8_t* out) {
    const std::lock_guard lock(mutex);
    const uint8_t* hunk = Hunk(frame / framesPerHunk);
    if (!hunk) return false;
    const uint8_t* bytes = hunk + frame % framesPerHunk * kFrameSize;
    if (!audio) {
        std::copy_n(bytes + byte, length, out);
        return true;
    }
    // CHDs hold samples high byte first.
    for (uint32_t i = 0; i < length; ++i) out[i] = bytes[(byte + i) ^ 1];
    return true;
}

const uint8_t* ChdState::Hunk(uint64_t number) {
    auto slot = std::find_if(slots.begin(), slots.end(), [&](const HunkSlot& candidate) {
        return candidate.hunk == static_cast<int64_t>(number);
    });
    if (slot == slots.end()) {
        slot = std::min_element(
            slots.begin(), slots.end(),
            [](const HunkSlot& a, const HunkSlot& b) { return a.lastUse < b.lastUse; });
        slot->hunk = -1;
        slot->bytes.resize(hunkBytes);
        if (number >= hunkCount || !CanRead(*chd_get_header(chd.get()), number, fileSize) ||
            chd_read(chd.get(), static_cast<uint32_t>(number), slot->bytes.data()) != CHDERR_NONE) {
            return nullptr;
        }
        slot->hunk = static_cast<int64_t>(number);
    }
    slot->lastUse = ++useCount;
    return slot->bytes.data();
}

}  // namespace port
