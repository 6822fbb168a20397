#include "port/core/command_line.h"
#include "port/core/port.h"

int main(int argc, char** argv) {
    port::Options options;
    if (const std::optional<int> status = port::ReadCommandLine(argc, argv, options))
        return *status;
    port::Port port(options);
    if (!port.Init()) return 1;
    while (!port.quitRequest &&
           (options.frameLimit == 0 || port.frameCounter < options.frameLimit)) {
        port.RunFrame();
    }
    port.Shutdown();
    return 0;
}
