// Input and pictures at chosen passes, so that a run in a window can be driven and watched without
// a person: TREVASK_WINDOW_KEYS, a list of PASS:ACTION.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace port {

class WindowLoop;

class WindowScript {
  public:
    WindowScript();

    bool Active() const { return !entries.empty(); }
    // Once a pass, before its events.
    void Run(WindowLoop& loop);

  private:
    struct Entry {
        uint64_t pass;
        std::string action;
    };

    void Act(WindowLoop& loop, const std::string& action);

    std::vector<Entry> entries;
    uint64_t pass = 0;
};

}  // namespace port
