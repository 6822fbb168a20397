#include "port/core/disc_code.h"

#include <system_error>

#include "common/files.h"
#include "common/text.h"
#include "common/version.h"
#include "port/disc/code_folder.h"
#include "runtime/dispatch/block_database.h"
#include "runtime/dispatch/joined_code.h"
#include "runtime/dispatch/lift_check.h"

namespace port {
namespace {

// What tools/translate makes: of the code that its exploration finds, and of what shows in play.
constexpr const char* kLibraries[] = {"explored.so", "played.so"};
constexpr char kPlayedBlocks[] = "played.blocks";

// A rewrite may have been mended since an earlier release.
std::string RefusedBy(const char* witness) {
    return std::string("refused-") + witness + "-" + ostrel::kVersion;
}

std::vector<std::string> LinesOf(const std::filesystem::path& file) {
    std::vector<std::string> lines;
    const auto text = ostrel::ReadTextFile(file);
    if (!text) return lines;
    for (const std::string_view line : ostrel::Lines(*text)) {
        if (!line.empty()) lines.emplace_back(line);
    }
    return lines;
}

}  // namespace

void DiscCode::Open(const DiscFiles& disc) {
    folder = CodeFolder(disc);
    if (folder.empty()) return;
    refusedByExploration = LinesOf(folder / RefusedBy("by-exploration"));
    refusedInPlay = LinesOf(folder / RefusedBy("in-play"));
}

void DiscCode::Join(uint64_t frame) {
    constexpr uint64_t kFramesBetweenLooks = 30;
    if (folder.empty() || frame % kFramesBetweenLooks != 0) return;
    for (size_t i = 0; i < libraries.size(); ++i) {
        const std::filesystem::path path = folder / kLibraries[i];
        Library& library = libraries[i];
        std::error_code missing;
        const auto written = std::filesystem::last_write_time(path, missing);
        if (library.joined || missing || written == library.written) continue;
        library = {written, trevask::JoinCode(path)};
    }
}

void DiscCode::Close() const {
    // Where nobody translates the disc, nobody would read it.
    std::error_code ignored;
    if (!std::filesystem::is_directory(folder, ignored)) return;
    trevask::SaveUntranslatedBlocks(folder / kPlayedBlocks);

    const std::vector<std::string> differing = trevask::LiftsThatDiffer();
    if (differing.empty()) return;
    std::string text;
    for (const auto* names : {&refusedInPlay, &differing}) {
        for (const std::string& name : *names) text += name + '\n';
    }
    ostrel::ReplaceFile(folder / RefusedBy("in-play"), text);
}

}  // namespace port
