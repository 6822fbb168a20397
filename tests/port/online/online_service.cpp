// online-service ADDRESS PORT [RELAY]: the stand-in for the online service as a program, until it
// is killed. RELAY is what it says of its relay.
#include "tests/support/online_service.h"

#include <cstdio>
#include <cstdlib>
#include <unistd.h>

int main(int argc, char** argv) {
    if (argc < 3) return 2;
    const support::OnlineService service(argc > 3 ? argv[3] : "", argv[1], std::atoi(argv[2]));
    std::printf("%s\n", service.Url().c_str());
    std::fflush(stdout);
    if (service.Url().empty()) return 1;
    for (;;) pause();
}
