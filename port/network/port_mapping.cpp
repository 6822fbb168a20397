#include "port/network/port_mapping.h"

namespace port::portmap {

void Mapping::SetOutside(uint32_t ipv4) {
    outside = NetAddress::OfIpv4(ipv4, static_cast<uint16_t>(outsidePort));
    ok = ReachOf(ipv4) == Ipv4Reach::Public;
    if (!ok)
        reason = method + ": the router's own address outside is " + Ipv4Text(ipv4) +
                 ", a private one: another router (or the provider's NAT) is in front of it, and "
                 "the forward doesn't reach past that";
}

}  // namespace port::portmap
