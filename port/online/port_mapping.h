// A port of the home router that leads to one of this machine's.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "port/online/net_address.h"

namespace port::portmap {

struct Mapping {
    // Takes what the router says of its own address on its other side.
    void SetOutside(uint32_t ipv4);

    bool made = false;  // The router forwards,
    bool ok = false;    // and others can use it.
    std::string method;
    NetAddress router;
    std::optional<NetAddress> outside;
    int outsidePort = 0, insidePort = 0;
    std::string reason;                   // Why it isn't ok.
    std::string controlUrl, serviceType;  // Where UPnP removes it.
    std::vector<Mapping> replaced;        // Made too, and to be removed with it.
};

inline constexpr char kNatPmp[] = "NAT-PMP", kUpnp[] = "UPnP";
inline constexpr uint32_t kLeaseSeconds = 7200;

}  // namespace port::portmap
