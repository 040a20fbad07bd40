// A send-only TCP client. Connect and Write block, so they are for worker threads or for rare, short messages.
#pragma once

#include <atomic>

#include "core/error.h"

struct addrinfo;

namespace torvex {

class SocketError : public Error {
public:
    SocketError(int errorCode, const std::string& what) : Error(what), code(errorCode) {}
    int code;
};

class TcpClient {
public:
    explicit TcpClient(int sendTimeoutMilliseconds) : m_sendTimeout(sendTimeoutMilliseconds) {}
    ~TcpClient();
    TcpClient(const TcpClient&) = delete;

    // Both throw SocketError.
    void Connect(const std::string& host, int port);
    void Write(std::string_view bytes);
    void Abort() { m_isAborted = true; }  // from any thread; a Connect that waits then fails

private:
    int Reach(const addrinfo& address);  // 0, or what went wrong

    int m_socket = -1;
    int m_sendTimeout;
    std::atomic<bool> m_isAborted = false;
};

}  // namespace torvex
