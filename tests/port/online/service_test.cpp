#include "port/online/service.h"

#include <gtest/gtest.h>

#include "port/online/relay_grant.h"
#include "tests/support/http_server.h"

namespace {

using launcher::HttpAnswer;
using port::ReadGrant;
using port::RelayGrant;
using port::ServiceRequest;

TEST(Service, HearsAndAnswersWordForWord) {
    const support::HttpServer server([](const support::HttpRequest& request) {
        return support::HttpReply(request.method == "GET" ? 404 : 200, "{\"a\":1}\n");
    });
    const std::string body = "@{\"name\":\"\\\"Ann\\\" & 1%\"}";
    const HttpAnswer posted = ServiceRequest("POST", server.Url() + "/v1/host", body);
    EXPECT_EQ(posted.status, 200);
    EXPECT_EQ(posted.body, "{\"a\":1}\n");
    EXPECT_EQ(ServiceRequest("GET", server.Url() + "/a%26?b=%22", "").status, 404);
    EXPECT_EQ(ServiceRequest("GET", "http://127.0.0.1:1", "").status, 0);
    ServiceRequest("GET", server.Url() + "/\"\nrequest = \"PUT", "");

    const std::vector<support::HttpRequest> requests = server.Requests();
    EXPECT_EQ(requests[0].body, body);
    EXPECT_NE(requests[0].headers.find("application/json"), std::string::npos);
    EXPECT_EQ(requests[1].path + "?" + requests[1].query, "/a%26?b=%22");
    EXPECT_EQ(requests.size(), 2u) << "an address that tried to be more than that";
}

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
