#include "tests/support/online_service.h"

#include <utility>

namespace support {
namespace {

using ostrel::Json;

std::string Reply(int status, std::vector<Json::Member> members = {}) {
    return HttpReply(status, WriteJson(Json::Object(std::move(members))), "application/json");
}

// What follows the prefix; empty when the text doesn't begin with it.
std::string After(const std::string& text, std::string_view prefix) {
    return text.starts_with(prefix) ? text.substr(prefix.size()) : "";
}

}  // namespace

OnlineService::OnlineService(std::string relay, const std::string& address, int port)
    : relay(std::move(relay)),
      server([this](const HttpRequest& request) { return Handle(request); }, address, port) {}

std::string OnlineService::Handle(const HttpRequest& request) {
    const Json body = ostrel::ParseJson(request.body).value_or(Json());
    if (request.path == "/v1/host") return Host(body);
    if (request.path == "/v1/relay")
        return relay.empty() ? Reply(404) : HttpReply(200, relay, "application/json");
    if (const std::string code = After(request.path, "/v1/join/"); !code.empty())
        return Join(code, body);
    if (const std::string code = After(request.path, "/v1/host/"); !code.empty())
        return Poll(code, After(request.query, "secret="));
    return Reply(404);
}

std::string OnlineService::Host(const Json& body) {
    std::string code = body["code"].text, secret = body["secret"].text;
    const auto known = matches.find(code);
    if (known != matches.end() && known->second.secret != secret) return Reply(403);
    if (code.empty()) {
        constexpr char kLetters[] = "BCDFGHJKMN";
        code = std::string("ABCDE") + kLetters[matches.size() % 10];
        secret = "secret-of-" + code;
    }
    matches[code] = {.secret = secret, .host = body, .joiner = {}};
    return Reply(200, {{"code", code}, {"secret", secret}});
}

std::string OnlineService::Poll(const std::string& code, const std::string& secret) const {
    const auto match = matches.find(code);
    if (match == matches.end() || match->second.secret != secret) return Reply(404);
    if (!match->second.joined) return Reply(200, {{"joined", false}});
    return Reply(200, {{"joined", true}, {"addresses", match->second.joiner["addresses"]}});
}

std::string OnlineService::Join(const std::string& code, const Json& body) {
    const auto match = matches.find(code);
    if (match == matches.end()) return Reply(404);
    if (match->second.host["build"].text != body["build"].text)
        return Reply(409, {{"error", "The host plays another build of the game."}});
    match->second.joiner = body;
    match->second.joined = true;
    return Reply(200, {{"addresses", match->second.host["addresses"]}});
}

}  // namespace support
