// What a release consists of: a text that stands beside its archive, in lines such as
//
//   ostrel-update 2
//   version 1.2
//   archive SHA-256 SIZE NAME
//   top FOLDER
//   file SHA-256 SIZE x|- PATH
//
// with a line "file" for each file, "x" for those that can be run.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace launcher {

struct Manifest {
    struct File {
        std::string sha256, path;  // The path is relative to where the release is installed.
        uint64_t size = 0;
        bool executable = false;
    };

    std::string version;
    std::string archive, archive_sha256;  // Empty in the first form of the text, which has none.
    std::string top;                      // The archive's folder that holds the files.
    uint64_t archive_size = 0;
    std::vector<File> files;
};

// Nothing when any line breaks the rules, since the text tells what is written where.
std::optional<Manifest> parse_manifest(std::string_view text);

// Whether a path can't lead out of the folder that it is taken from, on any system.
bool safe_relative_path(std::string_view path);

}  // namespace launcher
