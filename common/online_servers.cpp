#include "common/online_servers.h"

#include "common/environment.h"

namespace ostrel {
namespace {

constexpr char kOnlineService[] = "";
constexpr char kStunServers[] = "";

std::string Setting(const char* variable, const char* builtIn) {
    const std::string value = EnvironmentValue(variable);
    return value.empty() ? builtIn : value;
}

}  // namespace

std::string OnlineService() { return Setting("TREVASK_NET_SERVICE", kOnlineService); }
std::string StunServers() { return Setting("TREVASK_NET_STUN", kStunServers); }

}  // namespace ostrel
