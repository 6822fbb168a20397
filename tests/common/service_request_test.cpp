#include "common/service_request.h"

#include <gtest/gtest.h>

#include "tests/support/http_server.h"

namespace {

using launcher::HttpAnswer;
using ostrel::ServiceRequest;

constexpr std::chrono::seconds kWait(10);

TEST(Service, HearsAndAnswersWordForWord) {
    const support::HttpServer server([](const support::HttpRequest& request) {
        return support::HttpReply(request.method == "GET" ? 404 : 200, "{\"a\":1}\n");
    });
    const std::string body = "@{\"name\":\"\\\"Ann\\\" & 1%\"}";
    const HttpAnswer posted = ServiceRequest("POST", server.Url() + "/v1/host", body, kWait);
    EXPECT_EQ(posted.status, 200);
    EXPECT_EQ(posted.body, "{\"a\":1}\n");
    EXPECT_EQ(ServiceRequest("GET", server.Url() + "/a%26?b=%22", "", kWait).status, 404);
    EXPECT_EQ(ServiceRequest("GET", "http://127.0.0.1:1", "", kWait).status, 0);
    ServiceRequest("GET", server.Url() + "/\"\nrequest = \"PUT", "", kWait);

    const std::vector<support::HttpRequest> requests = server.Requests();
    EXPECT_EQ(requests[0].body, body);
    EXPECT_NE(requests[0].headers.find("application/json"), std::string::npos);
    EXPECT_EQ(requests[1].path + "?" + requests[1].query, "/a%26?b=%22");
    EXPECT_EQ(requests.size(), 2u) << "an address that tried to be more than that";
}

}  // namespace
