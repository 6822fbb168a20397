// What the player is told of the game's music: --list-songs, and songs.txt in the folder.
#include <set>

#include "common/text.h"
#include "port/media/soundtrack.h"
#include "runtime/game_registry.h"

namespace port {
namespace {

constexpr char kHowToName[] =
    "The music of this game, and what plays for each piece of it while the Custom soundtrack "
    "feature is on.\n"
    "(Written each time the game starts: change this folder, then start the game again to see it "
    "here.)\n\n"
    "To give a song your own music, put a file here named as its first column below, with .ogg, "
    ".flac, .mp3\nor .wav: for instance ";
constexpr char kOtherDiscs[] =
    "\nTo take music from another game's disc, put its disc image here: its .chd, or the .cue file "
    "with its .bin files, or\nthe folder they are in. The game knows these discs' music:\n";
constexpr char kSettings[] =
    "\nsoundtrack.ini in this folder can say more: another name for a song's file, its loop, its "
    "volume, or any\ndisc's track by number.\n\n";

std::string KnownDiscsText() {
    const auto& discs = trevask::TheGame().soundtrackSets;
    if (discs.empty()) return "";
    std::string text = kOtherDiscs;
    std::set<std::string> listed;
    for (const trevask::KnownDisc& disc : discs) {
        if (!listed.insert(disc.name).second) continue;
        text += "  " + disc.name + (disc.note.empty() ? "" : ": " + disc.note) + "\n";
    }
    return text + "A file of your own for a song goes before a disc's.\n";
}

}  // namespace

std::string SongList() {
    std::string text =
        "# The music a custom soundtrack can replace: name a file in this folder as the first "
        "column (or the\n# track's number, the second), with .ogg, .flac, .mp3 or .wav; or name it "
        "in soundtrack.ini.\n";
    for (const trevask::MusicPiece& piece : trevask::TheGame().songs) {
        text += ostrel::Format("%-18s %3u  %s\n", piece.name.c_str(), piece.track,
                               piece.description.c_str());
    }
    return text;
}

std::string Soundtrack::SongsText() const {
    const auto& pieces = trevask::TheGame().songs;
    const std::string example = pieces.empty() ? "selector" : pieces[pieces.size() * 3 / 4].name;
    std::string text = kHowToName + example + ".flac.\n" + KnownDiscsText() + kSettings;
    text += "Discs found here:\n";
    for (const std::string& note : notes) text += "  " + note + "\n";
    if (notes.empty()) text += "  (none)\n";
    text += ostrel::Format("\n%-16s %5s  %-34s %s\n", "song", "track", "what it is", "plays");
    for (const trevask::MusicPiece& piece : pieces) {
        text += ostrel::Format("%-16s %5u  %-34s %s\n", piece.name.c_str(), piece.track,
                               piece.description.c_str(),
                               Playing(static_cast<int>(piece.track)).c_str());
    }
    return text;
}

std::string Soundtrack::Playing(int piece) const {
    const auto found = songs.find(piece);
    if (found == songs.end()) return "the game's own";
    const Song& song = found->second;
    if (!song.IsOnDisc()) return song.file.filename().string();
    const std::string& name = discs.at(song.disc).name;
    return (name.empty() ? song.disc.filename().string() : name) + ", track " +
           std::to_string(song.track);
}

}  // namespace port
