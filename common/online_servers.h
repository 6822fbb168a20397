// The servers on the internet that online play uses. Those that a release is built with may be
// empty, which means none; an environment variable goes before each.
#pragma once

#include <string>

namespace ostrel {

// The base address of the online service's requests. TREVASK_NET_SERVICE
std::string OnlineService();
// Two, of different operators: "host:port,host:port". TREVASK_NET_STUN
std::string StunServers();

}  // namespace ostrel
