// The network side: accepts, reads, limits and writes. It knows no rules.
#pragma once

#include "core/prelude.h"

namespace torvex::backend {

struct HttpRequest {
    std::string method;
    std::string path;                            // without the leading slash
    std::string query;                           // after the question mark
    std::map<std::string, std::string> headers;  // names in lower case
    std::string body;
    std::string address;  // of the peer

    const std::string& Header(const std::string& name) const;  // empty when it is missing
};

struct HttpReply {
    int status = 200;  // 101 opens the WebSocket that was asked for
    std::string body;
    std::string contentType = "application/json";
    double delay = 0;  // seconds until it is sent
};

// An open one. From any thread; does nothing once the peer is gone.
class WebSocket {
public:
    virtual ~WebSocket() = default;
    virtual void Send(std::string frame) = 0;
    virtual void Close(uint16_t code) = 0;  // never 1000, or the game doesn't come back
};
// Due comes every ten seconds: time to look for news. Closed is the last one.
enum class SocketEvent : uint8_t { None, Opened, Received, Due, Closed };

// One request that waits for its answer, or something that happened on a socket.
struct Waiting {
    HttpRequest request;  // the one that opened the socket, or a frame as the body of one
    std::function<void(HttpReply reply)> answer;  // from any thread; does nothing once the peer is gone
    SocketEvent event = SocketEvent::None;
    std::shared_ptr<WebSocket> socket;
};

class Server {
public:
    struct Options {
        std::string address = "127.0.0.1";
        uint16_t port = 0;  // 0 takes a free one
    };
    explicit Server(const Options& options);  // throws Error when the port is taken
    ~Server();

    uint16_t Port() const;
    // Waits for requests and takes them in order of arrival. Empty once the server stops and all are taken.
    std::vector<Waiting> Take(size_t most);
    void Stop();  // from any thread: no new requests

private:
    struct Inner;
    std::unique_ptr<Inner> m_inner;
};

}  // namespace torvex::backend
