// Files written beside the game, which would miss many frames meanwhile.
#pragma once

#include <deque>
#include <functional>
#include <future>
#include <optional>
#include <string>

namespace port {

class FileQueue {
  public:
    // Writes the file after those before it, and gives what the player is to be told.
    void Add(std::function<std::string()> write);
    // What is to be told of the next one that is written.
    std::optional<std::string> Written();
    // Returns when all are.
    void Finish() const;

  private:
    std::deque<std::shared_future<std::string>> files;
};

}  // namespace port
