// Which picture a game has for its tile: a cover, its title screen, or what the player last saw of
// it. Reads files, so it isn't for every frame.
#pragma once

#include <filesystem>
#include <string>

namespace launcher {

struct PictureSources {
    // A game's cover or, where it has none, that of the game it is made from.
    struct Cover {
        std::string id;  // Empty when there is no such game.
        int index = 0;
    };

    std::filesystem::path folder;  // The game's.
    std::string wanted;            // "cover", "title", or empty for the last screen.
    std::string title_picture;     // The file's name; empty when games don't leave one.
    std::filesystem::path covers;
    Cover own, base;
};

struct PictureFile {
    std::filesystem::path path;  // Empty when there is none.
    std::filesystem::file_time_type time = {};
    float stretch = 1;  // Pixels of a title screen need not be square.
    bool cover = false;
    bool backdrop = false;  // It doesn't fill a tile and wants something behind it.

    bool operator==(const PictureFile&) const = default;
};

PictureFile choose_picture(const PictureSources& sources);

}  // namespace launcher
