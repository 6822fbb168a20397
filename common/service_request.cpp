#include "common/service_request.h"

#include <cstdio>
#include <vector>

#include "common/debug_switch.h"

namespace ostrel {

launcher::HttpAnswer ServiceRequest(const std::string& method, const std::string& url,
                                    const std::string& body, std::chrono::seconds most) {
    constexpr size_t kMostAnswer = 4 << 20;  // Tens of thousands of players.
    std::vector<std::string> arguments = {
        "-sS",           "--max-time", std::to_string(most.count()),     "-X",
        method,          "-H",         "content-type: application/json", "-w",
        "\n%{http_code}"};
    if (!body.empty()) arguments.insert(arguments.end(), {"--data-binary", "@-"});
    launcher::HttpAnswer answer = launcher::run_curl(std::move(arguments), url, body, kMostAnswer);
    // Neither the query nor the bodies: they hold secrets.
    if (trevask::DebugSwitch("TREVASK_NET_DEBUG"))
        std::fprintf(stderr, "online: %s %s: %d (%zu bytes)\n", method.c_str(),
                     url.substr(0, url.find('?')).c_str(), answer.status, answer.body.size());
    return answer;
}

}  // namespace ostrel
