// A WebSocket connection that carries texts, with TLS for wss. Whoever drops it closes it.
#pragma once

#include "core/prelude.h"

namespace torvex {

class WebSocket {
public:
    enum class State : uint8_t { Connecting, Open, Closed };
    static constexpr int kLost = 1006;  // the code of a connection that ended without a goodbye

    // They run on the main thread in a later frame, in the order in which things happened.
    struct Callbacks {
        std::function<void()> onOpen;
        std::function<void(const std::string& text)> onMessage;
        std::function<void(const std::string& error)> onError;
        std::function<void(const std::string& reason, int code)> onClose;  // nothing comes after it
    };

    WebSocket(const std::string& url, Callbacks callbacks);  // connects at once
    ~WebSocket();
    WebSocket(const WebSocket&) = delete;
    WebSocket& operator=(const WebSocket&) = delete;

    State GetState() const { return m_shared->state; }
    void Send(std::string text, std::function<void(bool isSent)> done);
    // Asks whether the other side is still there: how many seconds it took to answer, none after five.
    void Ping(std::function<void(std::optional<double> seconds)> done);

    // ---- for the connection's own thread
    class Connection;
    struct Shared {
        State state = State::Connecting;
        Callbacks callbacks;
    };

private:
    std::shared_ptr<Shared>
        m_shared;  // main thread only; gone for the connection once the owner has dropped it
    std::shared_ptr<Connection> m_connection;
};

}  // namespace torvex
