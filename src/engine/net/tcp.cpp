/*
 * Opens a TCP connection and sends bytes through it. Connect resolves the host and hands its
 * addresses to Reach one after the other; Reach connects without blocking, so that the flag set by
 * Abort can end the wait. Connect then makes the socket blocking again, and Write relies on that.
 */
#include "engine/net/tcp.h"

#include <fcntl.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstring>

namespace torvex {

TcpClient::~TcpClient() {
    if (m_socket >= 0) close(m_socket);
}

void TcpClient::Connect(const std::string& host, int port) {
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_socktype = SOCK_STREAM;
    if (const int failure = getaddrinfo(host.c_str(), std::to_string(port).c_str(), &wanted, &found))
        throw SocketError(failure, host + ": " + gai_strerror(failure));
    int failure = EHOSTUNREACH;
    // Stops at the first address that answers; if none does, the failure of the last one is
    // thrown.
    for (const addrinfo* address = found; address && failure != 0; address = address->ai_next)
        failure = Reach(*address);
    freeaddrinfo(found);
    if (failure != 0) throw SocketError(failure, host + ": " + std::strerror(failure));

    const int on = 1, bufferBytes = 65536;
    // 2500 ms become 2 s and 500000 µs.
    const timeval timeout{m_sendTimeout / 1000, m_sendTimeout % 1000 * 1000};
    // Clears O_NONBLOCK, which Reach has set, so that send waits for room, up to the timeout
    // below.
    fcntl(m_socket, F_SETFL, 0);
    setsockopt(m_socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    setsockopt(m_socket, SOL_SOCKET, SO_KEEPALIVE, &on, sizeof on);
    setsockopt(m_socket, SOL_SOCKET, SO_SNDBUF, &bufferBytes, sizeof bufferBytes);
    setsockopt(m_socket, SOL_SOCKET, SO_SNDTIMEO, &timeout, sizeof timeout);
}

// Waits in short slices, to notice an Abort.
int TcpClient::Reach(const addrinfo& address) {
    // Left from the address tried before.
    if (m_socket >= 0) close(m_socket);
    m_socket = socket(address.ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (m_socket < 0) return errno;
    if (connect(m_socket, address.ai_addr, address.ai_addrlen) != 0 && errno != EINPROGRESS) return errno;
    for (pollfd ready{m_socket, POLLOUT, 0}; poll(&ready, 1, 50) <= 0;)
        if (m_isAborted) return ECANCELED;
    int failure = 0;
    socklen_t size = sizeof failure;
    // Writable means just that the attempt is over; this tells whether it succeeded.
    getsockopt(m_socket, SOL_SOCKET, SO_ERROR, &failure, &size);
    return failure;
}

void TcpClient::Write(std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t count = send(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        // After a signal the count of -1 becomes 0 below, and the same bytes are sent again.
        if (const int failure = errno; count < 0 && failure != EINTR)
            throw SocketError(failure, std::strerror(failure));
        bytes.remove_prefix(static_cast<size_t>(std::max<ssize_t>(count, 0)));
    }
}

}  // namespace torvex
