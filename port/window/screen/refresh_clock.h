// When the screen refreshes, as macOS's display link tells it. Elsewhere nothing does.
#pragma once

#include <cstdint>

struct SDL_Window;

namespace ostrel::sdl {

// The last refresh, on the clock of SDL_GetTicksNS. It may lie ahead.
struct Refreshes {
    uint64_t last = 0;
    double period = 0;  // Nanoseconds; 0 = not known yet.
    int seen = 0;
};

// The system's functions, found by name so that the program needs none of them.
struct DisplayLinkFunctions {
    struct Point {
        double x, y;
    };
    struct Timebase {
        uint32_t numerator, denominator;
    };
    using Callback = int32_t (*)(void* link, const void* now, const void* output, uint64_t flags,
                                 uint64_t* flagsOut, void* context);

    int32_t (*create)(uint32_t display, void** link);
    int32_t (*setCallback)(void* link, Callback callback, void* context);
    int32_t (*start)(void* link);
    int32_t (*stop)(void* link);
    void (*release)(void* link);
    int32_t (*displaysAt)(Point point, uint32_t most, uint32_t* displays, uint32_t* count);
    uint32_t (*mainDisplay)();
    uint64_t (*hostTime)();
    int32_t (*timebase)(Timebase* timebase);
};

// Null where one is missing.
const DisplayLinkFunctions* SystemDisplayLink();

class RefreshClock {
  public:
    explicit RefreshClock(const DisplayLinkFunctions* system = SystemDisplayLink())
        : functions(system) {}
    ~RefreshClock() { Stop(); }
    RefreshClock(const RefreshClock&) = delete;
    RefreshClock& operator=(const RefreshClock&) = delete;

    // For the screen under the window's middle.
    void Start(SDL_Window* window);
    void Stop();

    // All zero while none are known.
    Refreshes Last() const;

  private:
    struct Times;

    static int32_t Refreshed(void* link, const void* now, const void* output, uint64_t flags,
                             uint64_t* flagsOut, void* context);

    const DisplayLinkFunctions* functions;
    void* link = nullptr;
    Times* times = nullptr;
};

}  // namespace ostrel::sdl
