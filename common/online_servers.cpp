#include "common/online_servers.h"

#include <cstdlib>

namespace ostrel {
namespace {

constexpr char kOnlineService[] = "";
constexpr char kStunServers[] = "";

std::string Setting(const char* variable, const char* builtIn) {
    const char* value = std::getenv(variable);
    return value != nullptr && *value != '\0' ? value : builtIn;
}

}  // namespace

std::string OnlineService() { return Setting("TREVASK_NET_SERVICE", kOnlineService); }
std::string StunServers() { return Setting("TREVASK_NET_STUN", kStunServers); }

}  // namespace ostrel
