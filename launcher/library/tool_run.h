// One of the collection's tools at work: the games' programs do its job, some of them at a time.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "common/child_process.h"
#include "launcher/library/collection.h"
#include "launcher/library/game_list.h"

class App;

namespace launcher {

class ToolRun {
  public:
    ToolRun(App& app, const GameList& list) : app(app), list(list) {}

    // For every game that can be played, in the player's order.
    void start(const Tool& tool);
    // Once a frame.
    void follow();
    // The games that are at it finish.
    void stop() { queue.clear(); }

    // Null when none is at work.
    const Tool* current() const { return tool; }
    bool stopping() const { return queue.empty(); }
    int ended() const { return done + failed + skipped; }
    int count() const { return total; }
    // Those that are at it now.
    Games games() const;
    // What came of the last run of that tool; translated, and empty when there was none.
    std::string result_of(const Tool& tool) const { return last == &tool ? result : ""; }

  private:
    struct Job {
        size_t game;
        std::unique_ptr<GameProcess> process;
    };
    void begin(size_t game);
    void end();

    App& app;
    const GameList& list;
    const Tool* tool = nullptr;
    Games queue;  // The next one is at its end.
    std::vector<Job> jobs;
    int total = 0, done = 0, failed = 0, skipped = 0;
    const Tool* last = nullptr;
    std::string result;
};

}  // namespace launcher
