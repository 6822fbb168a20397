#include "port/core/command_line.h"
#include "port/core/port.h"
#include "port/core/rollback_test.h"

namespace {

void RunHeadless(port::Port& port) {
    const uint64_t limit = port.options.frameLimit;
    while (!port.quitRequest && (limit == 0 || port.frameCounter < limit)) port.RunFrame();
}

}  // namespace

int main(int argc, char** argv) {
    port::Options options;
    if (const std::optional<int> status = port::ReadCommandLine(argc, argv, options))
        return *status;
    port::Port port(options);
    if (!port.Init()) return 1;
    if (!options.rollbackTest.empty()) {
        port::RunRollbackTest(port);
    } else {
        RunHeadless(port);
    }
    port.Shutdown();
    return 0;
}
