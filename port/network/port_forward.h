// Has the home router forward a port to this machine, by NAT-PMP or by UPnP, whichever it knows.
#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <string>

#include "port/network/nat_pmp.h"
#include "port/network/port_mapping.h"

namespace port::portmap {

// What is known already. The rest is found out.
struct Hints {
    std::string location = {};  // Of the router's UPnP description.
    uint32_t gateway = 0;
    uint16_t natPmpPort = kNatPmpPort;
    uint32_t ownAddress = 0;
    bool search = true;  // For routers that weren't named.
};

// Takes up to `wait`, and ends soon after `stop` is set. The forward stays until it is removed.
Mapping Forward(int port, std::chrono::milliseconds wait, const Hints& hints,
                const std::atomic<bool>& stop);
// Asks the same router for another lease. False when it didn't say yes.
bool RenewForward(const Mapping& mapping, std::chrono::milliseconds wait,
                  const std::atomic<bool>& stop);
void RemoveForward(const Mapping& mapping);

// Adds a reason to the others, once.
void AddNote(std::string& reason, const std::string& note);

}  // namespace port::portmap
