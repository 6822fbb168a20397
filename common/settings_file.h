// A settings file held as its lines, so that a changed key leaves every other line as the player
// wrote it.
#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace ostrel {

// Lines are "key = value" under a "[section]" header; those above the first header belong to the
// section "". A line that begins with ";" or "#" is a comment. The same section may stand in
// several places, and of two equal keys the first counts. Names are compared byte for byte.
class Ini {
  public:
    // Reads nothing yet. Without a path the settings live in memory alone.
    explicit Ini(std::filesystem::path path);

    // A missing file has no lines. Nor has one that can't be read, but then `save` leaves it alone,
    // and this is false.
    bool load();
    // Creates the folders that are missing. False when the file is as it was.
    bool save() const;
    // Reads the file anew, changes it and saves it. The game and the launcher take turns at that,
    // so that neither undoes what the other changed. False when it couldn't be saved.
    bool change(const std::function<void(Ini&)>& edit);

    // Empty when there is no such key.
    std::string get(std::string_view section, std::string_view key) const;
    bool has(std::string_view section, std::string_view key) const;
    // A section's keys and values in the file's order, equal keys too.
    std::vector<std::pair<std::string, std::string>> entries(std::string_view section) const;
    // In memory, until the next `save`. Line ends are left out.
    void set(std::string_view section, std::string_view key, std::string_view value);

    std::filesystem::path path;
    std::vector<std::string> lines;
    // What `set` changed since the file was read, in its order.
    struct Setting {
        std::string section, key, value;
    };
    std::vector<Setting> changes;

  private:
    bool unreadable = false;
};

}  // namespace ostrel
