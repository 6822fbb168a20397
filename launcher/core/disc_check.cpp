#include "launcher/core/disc_check.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <fstream>
#include <optional>
#include <string_view>
#include <system_error>

#include "common/text.h"
#include "common/translation.h"
#include "port/disc/disc_image.h"

namespace launcher {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view kProduct = "QX-52907", kKnownVersion = "V2.000";
constexpr std::string_view kExtraProduct = "ZB-6280";

struct DiscHeader {
    std::string product, version, title;
};

std::string Field(std::string_view sector, size_t start, size_t length) {
    const std::string_view field = sector.substr(start, length);
    return std::string(field.substr(0, field.find_last_not_of(std::string_view(" \0", 2)) + 1));
}

std::optional<DiscHeader> ReadHeader(const fs::path& path) {
    port::DiscImage image;
    std::array<uint8_t, port::DiscImage::kUserDataSize> bytes;
    if (!image.Open(path) || !image.ReadUserData(port::DiscImage::kFirstSector, bytes.data())) {
        return std::nullopt;
    }
    const std::string_view sector(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    if (!sector.starts_with("SEGA SEGASATURN ")) return std::nullopt;
    return DiscHeader{Field(sector, 32, 10), Field(sector, 42, 6), Field(sector, 96, 112)};
}

std::string Extension(const fs::path& path) { return ostrel::LowerCase(path.extension().string()); }

bool IsFile(const fs::path& path) {
    std::error_code ignored;
    return fs::is_regular_file(path, ignored);
}

// Whether the sheet names files and all of them are there.
bool HasTracks(const fs::path& sheet) {
    std::ifstream file(sheet);
    bool named = false;
    for (std::string line; std::getline(file, line);) {
        const size_t first = line.find('"'), last = line.rfind('"');
        const bool names = line.substr(0, first).find("FILE") != std::string::npos;
        if (!names || first == last) continue;
        if (!IsFile(sheet.parent_path() / line.substr(first + 1, last - first - 1))) return false;
        named = true;
    }
    return named;
}

// Why the file can't be a disc, as far as its name and its neighbours tell; or nothing.
const char* WhyNoImage(const fs::path& path) {
    if (!IsFile(path)) return "The file can't be opened.";
    const std::string extension = Extension(path);
    if (extension == ".ccd" || extension == ".mds") {
        return "This kind of disc image can't be read yet. Use a .chd, a .cue file with its .bin "
               "files, or an .iso.";
    }
    if (extension == ".cue") {
        return HasTracks(path) ? nullptr : "The .cue file's tracks (.bin files) aren't next to it.";
    }
    if (extension == ".iso" || extension == ".chd") return nullptr;
    return "This isn't a disc image. Choose the .chd or .cue file (or an .iso).";
}

FileCheck CheckHeader(const DiscHeader& header) {
    using enum FileCheck::State;
    if (header.product == kExtraProduct) {
        return {Refused,
                "This is Korvane (Japan). Choose Korvane (USA) here, and keep this one in the same "
                "folder (or a folder in it): the game takes what it needs from it."};
    }
    if (header.product != kProduct) {
        return {Refused, "This disc is a different game ({}), not Korvane.", {header.title}};
    }
    if (header.version == kKnownVersion) return {Known, "Korvane (USA), verified."};
    return {OtherRelease,
            "Korvane, but another release ({}) than the known one: parts of it will run slower.",
            {header.version}};
}

std::vector<fs::path> Listing(const fs::path& folder) {
    std::vector<fs::path> paths;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        paths.push_back(entry->path());
    }
    return paths;
}

std::string FindExtraDiscIn(const fs::path& folder) {
    std::vector<fs::path> paths = Listing(folder);
    std::ranges::sort(paths, {}, &fs::path::native);
    for (const fs::path& path : paths) {
        const std::string extension = Extension(path);
        const bool image = extension == ".cue" || extension == ".iso" || extension == ".chd";
        if (!image || !IsFile(path)) continue;
        const std::optional<DiscHeader> header = ReadHeader(path);
        if (header && header->product == kExtraProduct) return path.string();
    }
    return "";
}

}  // namespace

std::string FileCheck::text() const { return ostrel::i18n::TrFormat(message.c_str(), values); }

FileCheck check_disc(const std::string& path) {
    if (const char* const reason = WhyNoImage(path)) return {FileCheck::State::Refused, reason};
    const std::optional<DiscHeader> header = ReadHeader(path);
    if (!header) return {FileCheck::State::Refused, "This isn't a Sega Saturn disc."};
    FileCheck check = CheckHeader(*header);
    if (check.state != FileCheck::State::Refused) {
        check.message += find_extra_disc(path).empty()
                             ? " (Korvane (Japan) isn't beside it: what the game takes from that "
                               "disc is left out.)"
                             : " Korvane (Japan) found beside it.";
    }
    return check;
}

std::string find_extra_disc(const std::string& path) {
    if (path.empty()) return "";
    const fs::path folder = fs::path(path).parent_path();
    std::string found = FindExtraDiscIn(folder);
    for (const fs::path& inside : Listing(folder)) {
        std::error_code ignored;
        if (!found.empty()) break;
        if (fs::is_directory(inside, ignored)) found = FindExtraDiscIn(inside);
    }
    return found;
}

}  // namespace launcher
