// Where the launcher and the game keep the player's files, and a log to send when asking for help.
#pragma once

#include <filesystem>
#include <string>

class App;

namespace launcher {

struct Slot;

class FilesCards {
  public:
    explicit FilesCards(App& app) : app(app) {}

    void draw(const Slot& game, float width);
    // Of one game among several.
    void draw_game(const Slot& game, float width);

  private:
    void folder_card(const char* heading, const std::filesystem::path& folder, bool portable,
                     float width) const;
    void log_card(const Slot& game, float width);
    // Where there are several.
    std::string name_of(const Slot& game) const;
    void copy(const Slot& game);
    void save(const Slot& game);

    App& app;
    std::string status;            // What came of the last log; translated.
    const Slot* copied = nullptr;  // Whose log that was.
};

}  // namespace launcher
