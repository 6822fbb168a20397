// The file that a game is played from, and whether it is the game. The check runs on a thread: it
// may open every disc in the folder, and a drive may have to wake up.
#pragma once

#include <functional>
#include <mutex>
#include <semaphore>
#include <string>
#include <thread>

#include "launcher/core/disc_check.h"

namespace launcher {

class GameFile {
  public:
    using Check = FileCheck (*)(const std::string& path);
    explicit GameFile(Check check) : check(check) {}
    ~GameFile();

    // Where many files are to be checked, each waits for its turn.
    using Turns = std::counting_semaphore<>;
    // Of several files that come while one is checked, the last one counts.
    void take(const std::string& path, Turns* turns = nullptr);
    // For a file that wasn't there: if it is now, as its drive has come, it is checked.
    void look_again(Turns* turns = nullptr);
    // False while a check runs: then nothing changes.
    bool clear();

    const std::string& path() const { return file; }
    bool checking() const;
    // Refused until there is a result.
    FileCheck result() const;
    bool playable() const;

    // Called on the thread when a check has ended.
    std::function<void()> on_checked = [] {};

  private:
    void run(Turns* turns);

    const Check check;
    std::string file;

    mutable std::mutex lock;  // Guards what follows.
    std::string wanted;       // What the thread has yet to check.
    bool running = false;
    bool missing = false;  // When it was checked.
    FileCheck found;
    std::thread thread;
};

}  // namespace launcher
