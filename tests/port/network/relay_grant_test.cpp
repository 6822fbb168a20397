#include "port/network/relay_grant.h"

#include <gtest/gtest.h>

namespace {

using port::ReadGrant;
using port::RelayGrant;

TEST(RelayGrant, IsWhatTheServiceSaysOfItsRelay) {
    const struct {
        int status;
        const char* body;
        std::vector<uint16_t> ports;
        const char* reason;
    } kCases[] = {
        {0, "", {}, "the online service did not answer about the relay"},
        {404, "", {}, "the online service has no relay (404)"},
        {200,
         R"({"servers":["127.0.0.1","127.0.0.1:1","127.0.0.1:2","127.0.0.1:3","127.0.0.1:4"],
             "username":"Ann","credential":"x"})",
         {3478, 1, 2, 3},
         ""},
        {200, R"({"servers":[],"server":"127.0.0.1:7","username":"Ann"})", {7}, ""},
        {200, R"({"server":"127.0.0.1:7"})", {7}, "the relay's server was not found (127.0.0.1:7)"},
        {200, "?", {}, "the relay's server was not found ()"},
    };
    for (const auto& [status, body, ports, reason] : kCases) {
        const RelayGrant grant = ReadGrant({status, body});
        std::vector<uint16_t> found;
        for (const port::NetAddress& server : grant.servers) found.push_back(server.port);
        EXPECT_EQ(found, ports);
        EXPECT_EQ(grant.reason, reason);
    }

    setenv("TREVASK_NET_RELAY", "  127.0.0.1:9,127.0.0.1   Bob  secret more", 1);
    const RelayGrant grant = port::FindRelay("http://127.0.0.1:1");
    unsetenv("TREVASK_NET_RELAY");
    EXPECT_EQ(grant.servers.size(), 2u);
    EXPECT_EQ(grant.user + " " + grant.password, "Bob secret");
}

}  // namespace
