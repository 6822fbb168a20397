// What was made of a disc's own code, in a folder that tools/translate fills: its translation, and
// the names of the native rewrites that don't do what the disc's routines do. The game does without
// any of it.
#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace port {

class DiscFiles;

class DiscCode {
  public:
    void Open(const DiscFiles& disc);

    // Now and then takes in what is translated by then. To be called between two frames.
    void Join(uint64_t frame);
    // Notes for the next start what the game has run untranslated, and the rewrites that it
    // refuses.
    void Close() const;

    // The rewrites that this run does without. What the exploration has refused is the same for
    // everybody who has one; what showed in play is this player's own knowledge.
    std::vector<std::string> refusedByExploration, refusedInPlay;

  private:
    std::filesystem::path folder;
    // One that was refused is made anew beside the game.
    struct Library {
        std::filesystem::file_time_type written = {};  // As it was last looked at.
        bool joined = false;
    };
    std::array<Library, 2> libraries = {};
};

}  // namespace port
