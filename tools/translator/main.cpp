// Turns block databases into generated code: a source file for every 400 blocks, and the table of
// all sets.
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

#include "common/files.h"
#include "runtime/dispatch/block_rules.h"
#include "tools/translator/database.h"
#include "tools/translator/set_writer.h"

namespace {

using translator::Block;
using translator::Program;

constexpr char kUsage[] =
    "Usage: translator FOLDER SETS [DATABASE...]\n"
    "Writes block_tables.cpp and as many sets as SETS says, from set_0.cpp on, into the folder.\n";

bool ReadDatabase(const char* path, const std::vector<uint32_t>& syncPoints,
                  std::vector<Block>& blocks) {
    const auto text = ostrel::ReadTextFile(path);
    if (!text) {
        std::fprintf(stderr, "translator: cannot read %s\n", path);
        return false;
    }
    std::vector<std::string> complaints;
    blocks = translator::ReadBlocks(*text, syncPoints, complaints);
    for (const std::string& complaint : complaints) {
        std::fprintf(stderr, "translator: %s: left out %s\n", path, complaint.c_str());
    }
    return true;
}

// A file that stays the same isn't touched, so that it isn't compiled again.
bool Write(const std::filesystem::path& path, const std::string& text) {
    if (ostrel::ReadTextFile(path) == text || ostrel::ReplaceFile(path, text)) return true;
    std::fprintf(stderr, "translator: cannot write %s\n", path.c_str());
    return false;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 3) {
        std::fputs(kUsage, stderr);
        return 2;
    }
    const std::filesystem::path folder = argv[1];
    const size_t fileCount = std::strtoull(argv[2], nullptr, 10);

    const std::vector<uint32_t> syncPoints = trevask::SyncPoints();
    std::vector<std::vector<Block>> databases(static_cast<size_t>(argc - 3));
    for (size_t i = 0; i < databases.size(); ++i) {
        if (!ReadDatabase(argv[i + 3], syncPoints, databases[i])) return 1;
    }
    const Program program = Combine(std::move(databases), syncPoints);
    const size_t setCount = CountSets(program, fileCount);
    // The build expects every file.
    for (size_t set = 0; set < fileCount; ++set) {
        const std::string name = "set_" + std::to_string(set) + ".cpp";
        if (!Write(folder / name, set < setCount ? WriteSet(program, set, setCount) : "")) return 1;
    }
    return Write(folder / "block_tables.cpp", translator::WriteTables(setCount)) ? 0 : 1;
}
