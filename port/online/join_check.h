// Whether two players may play each other.
#pragma once

#include <string>

#include "port/online/net_packets.h"

namespace port {

// Why the joining player is turned away, in a sentence that both players read; empty when they have
// started the same.
std::string WhyRefused(const JoinRequest& joining, const JoinRequest& host);

}  // namespace port
