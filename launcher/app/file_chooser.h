// Choosing the file that a game is played from, or a folder for one of its settings: in the
// system's dialog or, for a gamepad and where there is no dialog, in a window of the launcher's
// own.
#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "launcher/core/description.h"
#include "launcher/core/folder_listing.h"

class App;

namespace launcher {

class FileChooser {
  public:
    explicit FileChooser(App& app) : app(app) {}

    // The game's file or, with a setting of its description, that folder.
    void choose(size_t slot, const FolderSetting* setting = nullptr);
    // A folder in which to look for games.
    void choose_games_folder(std::function<void(const std::filesystem::path&)> take);
    // Once a frame: takes over what the dialog answered.
    void step();
    // Once a frame: the launcher's own window, if it is open.
    void draw();

  private:
    struct Question {
        size_t slot = 0;
        const FolderSetting* setting = nullptr;
        // Of all games, for whoever takes it.
        std::function<void(const std::filesystem::path&)> take_games = nullptr;

        bool folder() const { return setting != nullptr || take_games; }
    };
    // Dialogs may answer when the launcher is gone, so they share this.
    struct Answers {
        std::mutex lock;
        bool there = false;
        Question question;
        std::optional<std::string> path;  // None: there was no dialog.
    };

    // Replaced: it didn't answer, and the launcher's own window has opened since.
    enum class Dialog { None, Open, Replaced };

    void ask();
    void ask_system();
    void open_browser();
    void open_folder(const std::filesystem::path& path);
    void draw_list(float width);
    bool draw_buttons();
    void take(const std::filesystem::path& path);
    std::string current() const;

    App& app;
    Question asked;
    std::shared_ptr<Answers> answers = std::make_shared<Answers>();
    Dialog dialog = Dialog::None;
    double dialog_opened = 0;  // By ImGui::GetTime.

    bool opening = false;
    bool taken = false;  // Something was chosen since it opened.
    // In a folder that is new, the row that is to take the focus: the folder that the player came
    // up from, or the first.
    std::optional<int> focus_row;
    std::filesystem::path folder;
    std::vector<FolderEntry> entries;
};

}  // namespace launcher
