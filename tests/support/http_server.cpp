#include "tests/support/http_server.h"

#include <algorithm>
#include <arpa/inet.h>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "common/text.h"

namespace support {
namespace {

constexpr std::string_view kHeadersEnd = "\r\n\r\n";

HttpRequest Parse(std::string_view text) {
    const size_t headersEnd = std::min(text.find(kHeadersEnd), text.size());
    const auto words = ostrel::Split(text.substr(0, text.find('\r')), ' ');
    HttpRequest request;
    request.headers = text.substr(0, headersEnd);
    request.body = text.substr(std::min(headersEnd + kHeadersEnd.size(), text.size()));
    if (words.size() < 2) return request;
    request.method = words[0];
    const size_t question = std::min(words[1].find('?'), words[1].size());
    request.path = words[1].substr(0, question);
    request.query = words[1].substr(std::min(question + 1, words[1].size()));
    return request;
}

// Whether headers and body are there.
bool IsWhole(const std::string& text) {
    constexpr std::string_view kLength = "\r\ncontent-length:";
    const size_t headersEnd = text.find(kHeadersEnd);
    if (headersEnd == std::string::npos) return false;
    const std::string headers = ostrel::LowerCase(text.substr(0, headersEnd));
    const size_t length = headers.find(kLength);
    const size_t expected =
        length == std::string::npos
            ? 0
            : ostrel::LeadingNumber(headers.substr(length + kLength.size())).value_or(0);
    return text.size() >= headersEnd + kHeadersEnd.size() + expected;
}

}  // namespace

HttpServer::HttpServer(Handler handler, const std::string& address, int port)
    : handler(std::move(handler)) {
    setenv("no_proxy", "*", 1);  // A proxy of the machine would never find this server.
    signal(SIGPIPE, SIG_IGN);    // A client may be gone before its answer comes.
    listener = socket(AF_INET, SOCK_STREAM, 0);
    fcntl(listener, F_SETFD, FD_CLOEXEC);
    const int on = 1;
    setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in own = {};
    own.sin_family = AF_INET;
    own.sin_port = htons(static_cast<uint16_t>(port));
    inet_pton(AF_INET, address.c_str(), &own.sin_addr);
    socklen_t size = sizeof own;
    auto* pointer = reinterpret_cast<sockaddr*>(&own);
    if (bind(listener, pointer, size) != 0 || listen(listener, 16) != 0) return;
    getsockname(listener, pointer, &size);
    url = "http://" + address + ":" + std::to_string(ntohs(own.sin_port));
    thread = std::thread(&HttpServer::Serve, this);
}

HttpServer::~HttpServer() {
    shutdown(listener, SHUT_RDWR);
    if (thread.joinable()) thread.join();
    close(listener);
    Join(true);
}

std::vector<HttpRequest> HttpServer::Requests() const {
    const std::lock_guard lock(mutex);
    return requests;
}

void HttpServer::Serve() {
    for (int socket; (socket = accept(listener, nullptr, nullptr)) >= 0;) {
        fcntl(socket, F_SETFD, FD_CLOEXEC);
        Join(false);
        const std::lock_guard lock(mutex);
        Connection& connection = connections.emplace_back(socket);
        connection.thread = std::thread([this, &connection] {
            Answer(connection.socket);
            shutdown(connection.socket, SHUT_RDWR);
            const std::lock_guard ended(mutex);
            connection.done = true;
        });
    }
}

void HttpServer::Join(bool all) {
    std::list<Connection> ended;
    {
        const std::lock_guard lock(mutex);
        for (auto each = connections.begin(); each != connections.end();) {
            const auto next = std::next(each);
            if (all) shutdown(each->socket, SHUT_RDWR);
            if (all || each->done) ended.splice(ended.end(), connections, each);
            each = next;
        }
    }
    for (Connection& connection : ended) {
        connection.thread.join();
        close(connection.socket);
    }
}

void HttpServer::Answer(int connection) {
    std::string text;
    char piece[4096];
    while (!IsWhole(text)) {
        const ssize_t count = recv(connection, piece, sizeof piece, 0);
        if (count <= 0) return;
        text.append(piece, static_cast<size_t>(count));
    }
    const HttpRequest request = Parse(text);
    {
        const std::lock_guard lock(mutex);
        requests.push_back(request);
    }
    const std::string answer = handler(request);
    send(connection, answer.data(), answer.size(), 0);
    if (answer.find("\r\nConnection: keep-alive\r\n") == std::string::npos) return;
    while (recv(connection, piece, sizeof piece, 0) > 0) {
    }
}

std::string HttpReply(int status, const std::string& body, const std::string& type) {
    return "HTTP/1.1 " + std::to_string(status) + " \r\nContent-Type: " + type +
           "\r\nContent-Length: " + std::to_string(body.size()) + "\r\nConnection: close\r\n\r\n" +
           body;
}

}  // namespace support
