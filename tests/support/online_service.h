// A stand-in for the online service: matches are opened under a code, and joined by it.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "common/json.h"
#include "tests/support/http_server.h"

namespace support {

class OnlineService {
  public:
    // Its relay's answer is `relay`; without one there is no relay.
    explicit OnlineService(std::string relay = "", const std::string& address = "127.0.0.1",
                           int port = 0);

    std::string Url() const { return server.Url(); }
    std::vector<HttpRequest> Requests() const { return server.Requests(); }

  private:
    struct Match {
        std::string secret;
        ostrel::Json host, joiner;  // What each told of itself.
        bool joined = false;
    };

    std::string Handle(const HttpRequest& request);
    std::string Host(const ostrel::Json& body);
    std::string Poll(const std::string& code, const std::string& secret) const;
    std::string Join(const std::string& code, const ostrel::Json& body);

    const std::string relay;
    std::map<std::string, Match> matches;
    HttpServer server;  // The last: its thread uses the others.
};

}  // namespace support
