// Input and pictures at chosen passes, so that a run in a window can be driven and watched without
// a person: TREVASK_WINDOW_KEYS, a list of PASS:ACTION.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace port {

class Port;
class Window;
class WindowMenu;

class WindowScript {
  public:
    WindowScript(Port& game, const Window& gameWindow, WindowMenu& gameMenu);

    bool Active() const { return !entries.empty(); }
    // Once a pass, before its events.
    void Run();

  private:
    struct Entry {
        uint64_t pass;
        std::string action;
    };

    void Act(const std::string& action);
    void PressMenuKeys(std::string_view letters);
    void WriteShot(const std::string& path) const;
    void WriteTouchShot(const std::string& path) const;

    Port& port;
    const Window& window;
    WindowMenu& menu;
    std::vector<Entry> entries;
    uint64_t pass = 0;
};

}  // namespace port
