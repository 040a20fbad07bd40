/*
 * Speaks the client's side of WebSocket over connections that curl opens. The main thread holds a
 * WebSocket, which posts its calls to one network thread; there a Connection queues packed frames
 * in m_outgoing, cuts m_incoming into frames and joins these into messages. Results go back
 * through MainThread::Post. Since calls cross over as posted work, a Connection needs no lock. It
 * passes through Connect, OnConnected and Greet before texts can be sent, and Release frees its
 * curl handle after the end.
 */
#include "engine/net/websocket.h"

#include <curl/curl.h>

#include <atomic>
#include <chrono>
#include <deque>
#include <mutex>
#include <thread>

#include "core/crypto.h"
#include "core/error.h"
#include "engine/app/main_thread.h"
#include "engine/net/loopback.h"

namespace torvex {
namespace {

using Time = std::chrono::steady_clock;

constexpr auto kPingTimeout = std::chrono::seconds(5);
constexpr auto kConnectTimeout = std::chrono::seconds(15);
constexpr auto kGoodbyeTimeout = std::chrono::seconds(5);
constexpr size_t kLongestMessage = 1 << 20;
constexpr int kMostUnread = 16;  // messages that the main thread hasn't handled; no more are read meanwhile

// ---------------------------------------------------------------- frames, as RFC 6455 has them

enum class Kind : uint8_t { Rest = 0, Text = 1, Bytes = 2, Close = 8, Ping = 9, Pong = 10 };
constexpr uint8_t kLast = 0x80;  // beside the kind: the message ends here

struct Frame {
    Kind kind;
    bool isLast;
    std::string text;
};

// Those of a client are masked.
std::string Pack(Kind kind, std::string_view text) {
    // Up to 125 the length stands in the second byte itself; 126 and 127 there announce 2 or 8
    // more bytes, the highest first. 300 gives 126, then 1 and 44, since 256 + 44 = 300.
    const int lengthBytes = text.size() < 126 ? 0 : text.size() <= UINT16_MAX ? 2 : 8;
    const size_t length = lengthBytes == 0 ? text.size() : lengthBytes == 2 ? 126 : 127;
    std::string frame{static_cast<char>(kLast | static_cast<uint8_t>(kind)),
                      static_cast<char>(0x80 | length)};
    for (int i = lengthBytes - 1; i >= 0; --i) frame += static_cast<char>(text.size() >> (8 * i));
    const std::string mask = RandomBytes(4);
    frame += mask;
    for (size_t i = 0; i < text.size(); ++i) frame += static_cast<char>(text[i] ^ mask[i % 4]);
    return frame;
}

// Takes the first frame out of the bytes; none while a part of it is missing.
std::optional<Frame> Unpack(std::string& bytes) {
    const auto byte = [&](size_t i) { return static_cast<uint8_t>(bytes[i]); };
    if (bytes.size() < 2) return std::nullopt;
    size_t length = byte(1);
    if (length > 127) throw Error("a frame of the server is masked");
    const size_t head = length < 126 ? 2 : length == 126 ? 4 : 10;
    if (bytes.size() < head) return std::nullopt;
    // 126 or 127 was a marker, so the length is built anew: the bytes 1 and 44 give 1 << 8 | 44 =
    // 300.
    if (head > 2) length = 0;
    for (size_t i = 2; i < head; ++i) length = length << 8 | byte(i);
    // Checked before the rest has arrived, so an announced length can't make the buffer grow
    // without bound; it also keeps head + length from overflowing.
    if (length > kLongestMessage) throw Error("a message is too long");
    // Nothing has been removed yet, so the next call can start over when more bytes have come.
    if (bytes.size() < head + length) return std::nullopt;

    Frame frame{static_cast<Kind>(byte(0) & 15), (byte(0) & kLast) != 0, bytes.substr(head, length)};
    bytes.erase(0, head + length);
    return frame;
}

}  // namespace

// ---------------------------------------------------------------- one connection

// Everything but Tell's work runs on the network's thread.
class WebSocket::Connection : public std::enable_shared_from_this<Connection> {
public:
    Connection(const std::shared_ptr<Shared>& shared, const std::string& url);

    void Send(const std::string& text, std::function<void(bool)> done);
    void Ping(std::function<void(std::optional<double>)> done);
    void Close();

    void Connect(CURLM* multi);
    void OnConnected(CURLcode result);
    bool Serve();  // reads and writes what it can without waiting; false once it has ended
    std::optional<curl_waitfd> Awaited() const;
    void Release(CURLM* multi);

private:
    struct Outgoing {
        std::string bytes;
        std::function<void(bool)> done;  // may be missing
    };

    void Write();
    void Read();
    void Greet();
    void Take(Frame frame);
    void CheckTime();
    void End(const std::string& error, const std::string& reason = "", int code = kLost);
    // On the main thread, unless the owner has dropped the connection by then.
    void Tell(std::function<void(Shared&)> what) const {
        // The lock also keeps Shared alive while the work runs, even if a callback destroys the
        // WebSocket.
        MainThread::Post([shared = m_shared, what = std::move(what)] {
            if (const auto owned = shared.lock()) what(*owned);
        });
    }

    std::weak_ptr<Shared> m_shared;
    std::string m_address, m_host, m_target;
    CURL* m_curl = nullptr;
    curl_socket_t m_socket = CURL_SOCKET_BAD;
    std::string m_acceptKey;                                         // with which the server must answer
    bool m_isOpen = false, m_isClosing = false, m_hasEnded = false;  // closing: on our side
    std::optional<Time::time_point> m_deadline;                      // for the greeting, or for our goodbye

    std::deque<Outgoing> m_outgoing;
    size_t m_sent = 0;  // bytes of the first one
    std::string m_incoming, m_message;
    // Counted on the network's thread alone: Take raises it, work posted back after onMessage
    // lowers it.
    int m_unread = 0;

    Time::time_point m_pingTime;
    std::function<void(std::optional<double>)> m_onPong;
};

namespace {

// The thread of all connections.
class Network {
public:
    static Network& Get() {
        static Network network;
        return network;
    }
    void Post(std::function<void()> work) {
        {
            const std::lock_guard guard(m_lock);
            m_work.push_back(std::move(work));
        }
        // Without it the work would lie until curl_multi_poll returns, up to a second.
        curl_multi_wakeup(m_multi);
    }
    void Add(const std::shared_ptr<WebSocket::Connection>& connection) {
        connection->Connect(m_multi);
        m_connections.push_back(connection);
    }

private:
    Network() : m_multi(curl_multi_init()), m_thread([this] { Run(); }) {}
    ~Network() {
        m_isEnding = true;
        curl_multi_wakeup(m_multi);
        m_thread.join();
        for (const auto& connection : m_connections) connection->Release(m_multi);
        curl_multi_cleanup(m_multi);
    }

    void Run() {
        while (!m_isEnding) {
            DoWork();
            int running = 0, left = 0;
            curl_multi_perform(m_multi, &running);
            while (const CURLMsg* message = curl_multi_info_read(m_multi, &left)) {
                WebSocket::Connection* connection = nullptr;
                // The pointer set in Connect. It still holds, because m_connections keeps the
                // connection until Release has taken its handle out.
                curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &connection);
                connection->OnConnected(message->data.result);
            }
            std::vector<curl_waitfd> awaited;
            // The predicate does the serving, once for each connection, and gathers the sockets to
            // wait for on the way.
            std::erase_if(m_connections, [&](const auto& connection) {
                const bool hasEnded = !connection->Serve();
                if (hasEnded)
                    connection->Release(m_multi);
                else if (const auto socket = connection->Awaited())
                    awaited.push_back(*socket);
                return hasEnded;
            });
            // Waits for curl's own sockets too, on which new connections are made. The 1000 ms let
            // CheckTime run when nothing moves, so a deadline may be noticed about a second late.
            curl_multi_poll(m_multi, awaited.data(), static_cast<unsigned>(awaited.size()), 1000, nullptr);
        }
    }
    void DoWork() {
        std::vector<std::function<void()>> work;
        {
            const std::lock_guard guard(m_lock);
            // Swapped out, so that the work runs without the lock and may itself call Post.
            work.swap(m_work);
        }
        for (const auto& one : work) one();
    }

    CURLM* const m_multi;
    std::atomic<bool> m_isEnding = false;
    std::mutex m_lock;
    std::vector<std::function<void()>> m_work;
    std::vector<std::shared_ptr<WebSocket::Connection>> m_connections;
    // Last, because Run starts at once and uses the members above.
    std::thread m_thread;
};

}  // namespace

WebSocket::Connection::Connection(const std::shared_ptr<Shared>& shared, const std::string& url)
    : m_shared(shared) {
    const bool isSecure = url.starts_with("wss://");
    if (!isSecure && !url.starts_with("ws://")) throw Error("no address of a WebSocket");
    const size_t host = isSecure ? 6 : 5, path = std::min(url.find('/', host), url.size());
    m_host = url.substr(host, path - host);
    m_target = path < url.size() ? url.substr(path) : "/";
    // curl gets just the host, as it only makes the connection, with TLS for https; the path goes
    // into the greeting of OnConnected.
    m_address = (isSecure ? "https://" : "http://") + m_host + "/";
}

void WebSocket::Connection::Connect(CURLM* multi) {
    m_curl = curl_easy_init();
    curl_easy_setopt(m_curl, CURLOPT_URL, m_address.c_str());
    curl_easy_setopt(m_curl, CURLOPT_PROTOCOLS_STR, "http,https");
    // Else TLS could settle on HTTP/2, which doesn't know this kind of upgrade.
    curl_easy_setopt(m_curl, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
    curl_easy_setopt(m_curl, CURLOPT_CONNECT_ONLY, 1L);
    if (IsOnThisMachine(m_address)) curl_easy_setopt(m_curl, CURLOPT_PROXY, "");
    curl_easy_setopt(m_curl, CURLOPT_CONNECTTIMEOUT, static_cast<long>(kConnectTimeout.count()));
    curl_easy_setopt(m_curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(m_curl, CURLOPT_PRIVATE, this);
    curl_multi_add_handle(multi, m_curl);
}

void WebSocket::Connection::OnConnected(CURLcode result) {
    if (result != CURLE_OK) return End(curl_easy_strerror(result));
    curl_easy_getinfo(m_curl, CURLINFO_ACTIVESOCKET, &m_socket);
    const std::string key = ToBase64(RandomBytes(16));
    m_acceptKey = ToBase64(Sha1(key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11"));
    // A new 15 seconds for the greeting: with those of curl for connecting, opening may take about
    // 30.
    m_deadline = Time::now() + kConnectTimeout;
    m_outgoing.push_back({"GET " + m_target + " HTTP/1.1\r\nHost: " + m_host +
                              "\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Version: "
                              "13\r\nSec-WebSocket-Key: " +
                              key + "\r\n\r\n",
                          nullptr});
}

void WebSocket::Connection::Send(const std::string& text, std::function<void(bool)> done) {
    if (!m_isOpen || m_hasEnded) return Tell([done = std::move(done)](Shared&) { done(false); });
    m_outgoing.push_back({Pack(Kind::Text, text), std::move(done)});
}

void WebSocket::Connection::Ping(std::function<void(std::optional<double>)> done) {
    // Before the greeting is done no frame may go out; the callback is kept all the same, so that
    // CheckTime can answer it.
    if (m_isOpen) m_outgoing.push_back({Pack(Kind::Ping, ""), nullptr});
    // Taken when the ping is queued, so the time includes what waits in m_outgoing before it.
    m_pingTime = Time::now();
    m_onPong = std::move(done);
}

void WebSocket::Connection::Close() {
    m_isClosing = true;
    if (!m_isOpen) return End("");
    m_outgoing.push_back({Pack(Kind::Close, "\x03\xe8"), nullptr});  // 1000: all is well
    // Time for the queue and the goodbye behind it to go out; Write ends the connection as soon as
    // both have.
    m_deadline = Time::now() + kGoodbyeTimeout;
}

bool WebSocket::Connection::Serve() {
    if (m_socket == CURL_SOCKET_BAD || m_hasEnded) return !m_hasEnded;
    try {
        Write();
        Read();
        CheckTime();
    } catch (const Error& error) {
        End(error.what());
    }
    return !m_hasEnded;
}

std::optional<curl_waitfd> WebSocket::Connection::Awaited() const {
    if (m_socket == CURL_SOCKET_BAD) return std::nullopt;
    // Without the check of m_unread, bytes left unread would wake the poll again and again; so
    // would POLLOUT with nothing to send.
    const int events =
        (m_unread < kMostUnread ? CURL_WAIT_POLLIN : 0) | (m_outgoing.empty() ? 0 : CURL_WAIT_POLLOUT);
    return curl_waitfd{m_socket, static_cast<short>(events), 0};
}

void WebSocket::Connection::Write() {
    while (!m_outgoing.empty()) {
        const Outgoing& next = m_outgoing.front();
        size_t count = 0;
        const CURLcode result =
            curl_easy_send(m_curl, next.bytes.data() + m_sent, next.bytes.size() - m_sent, &count);
        // The frame stays in front and m_sent marks where to go on: with 60000 of 100000 bytes
        // taken, the next call starts at 60000.
        if (result == CURLE_AGAIN) return;
        if (result != CURLE_OK) throw Error(curl_easy_strerror(result));
        m_sent += count;
        if (m_sent < next.bytes.size()) continue;
        // True means that curl took all its bytes, not that the server got them.
        if (next.done) Tell([done = next.done](Shared&) { done(true); });
        m_outgoing.pop_front();
        m_sent = 0;
    }
    if (m_isClosing) End("");
}

void WebSocket::Connection::Read() {
    // Frames that are already here come first, before more is received. It goes on until
    // CURLE_AGAIN, since with TLS decrypted bytes may wait inside, where a poll of the socket
    // doesn't see them.
    for (;;) {
        if (!m_isOpen) Greet();
        while (m_isOpen && !m_hasEnded && m_unread < kMostUnread) {
            std::optional<Frame> frame = Unpack(m_incoming);
            if (!frame) break;
            Take(std::move(*frame));
        }
        // The posted work that lowers m_unread wakes the thread, and reading goes on then.
        if (m_hasEnded || m_unread >= kMostUnread) return;

        char bytes[16384];
        size_t count = 0;
        const CURLcode result = curl_easy_recv(m_curl, bytes, sizeof bytes, &count);
        if (result == CURLE_AGAIN) return;
        if (result != CURLE_OK || count == 0) throw Error("the connection was lost");
        m_incoming.append(bytes, count);
    }
}

void WebSocket::Connection::Greet() {
    constexpr size_t kLongestGreeting = 16384;
    const size_t end = m_incoming.find("\r\n\r\n");
    if (end == m_incoming.npos) {
        if (m_incoming.size() > kLongestGreeting) throw Error("the server answers without an end");
        return;
    }
    const std::string greeting = m_incoming.substr(0, end);
    if (!greeting.starts_with("HTTP/1.1 101") || greeting.find(m_acceptKey) == greeting.npos)
        throw Error("the server opens no WebSocket: " + greeting.substr(0, greeting.find('\r')));
    // The first frames may have come in the same read; they stay for Unpack.
    m_incoming.erase(0, end + 4);
    m_isOpen = true;
    m_deadline.reset();
    Tell([](Shared& shared) {
        shared.state = State::Open;
        shared.callbacks.onOpen();
    });
}

void WebSocket::Connection::Take(Frame frame) {
    switch (frame.kind) {
        case Kind::Ping: m_outgoing.push_back({Pack(Kind::Pong, frame.text), nullptr}); return Write();
        case Kind::Pong: {
            if (!m_onPong) return;
            const std::chrono::duration<double> time = Time::now() - m_pingTime;
            return Tell([done = std::exchange(m_onPong, nullptr), time](Shared&) { done(time.count()); });
        }
        case Kind::Close: {
            const auto byte = [&](size_t i) { return static_cast<uint8_t>(frame.text[i]); };
            m_outgoing.push_back({Pack(Kind::Close, frame.text.substr(0, 2)), nullptr});
            Write();
            if (frame.text.size() < 2) return End("");
            // The code comes high byte first: 3 and 232 give 3 * 256 + 232 = 1000. Without one,
            // the line above reports kLost.
            return End("", frame.text.substr(2), byte(0) << 8 | byte(1));
        }
        default: break;
    }
    // Text, Bytes and Rest all land here. A ping between two parts has returned above and leaves
    // m_message as it is.
    if (m_message.size() + frame.text.size() > kLongestMessage) throw Error("a message is too long");
    m_message += frame.text;
    if (!frame.isLast) return;
    ++m_unread;
    // Doesn't use Tell: m_unread must go down even when the owner is gone. self keeps the
    // connection alive until then.
    MainThread::Post([self = shared_from_this(), text = std::exchange(m_message, {})] {
        if (const auto owned = self->m_shared.lock()) owned->callbacks.onMessage(text);
        Network::Get().Post([self] { --self->m_unread; });
    });
}

void WebSocket::Connection::CheckTime() {
    const auto now = Time::now();
    if (m_deadline && now > *m_deadline) throw Error("the server doesn't answer");
    // The exchange empties m_onPong, so a late pong isn't reported as well.
    if (m_onPong && now > m_pingTime + kPingTimeout)
        Tell([done = std::exchange(m_onPong, nullptr)](Shared&) { done(std::nullopt); });
}

// Without an error the server has said goodbye, or we have.
void WebSocket::Connection::End(const std::string& error, const std::string& reason, int code) {
    // The first cause counts; later calls change nothing.
    if (std::exchange(m_hasEnded, true)) return;
    for (const Outgoing& unsent : m_outgoing)
        if (unsent.done) Tell([done = unsent.done](Shared&) { done(false); });
    if (m_isClosing) return;
    Tell([=](Shared& shared) {
        if (!error.empty()) shared.callbacks.onError(error);
        // Set between the two calls: GetState says Closed in onClose but not yet in onError.
        shared.state = State::Closed;
        shared.callbacks.onClose(reason, code);
    });
}

void WebSocket::Connection::Release(CURLM* multi) {
    curl_multi_remove_handle(multi, m_curl);
    curl_easy_cleanup(std::exchange(m_curl, nullptr));
}

// ---------------------------------------------------------------- what the game holds

WebSocket::WebSocket(const std::string& url, Callbacks callbacks)
    : m_shared(std::make_shared<Shared>()), m_connection(std::make_shared<Connection>(m_shared, url)) {
    // In time, as the network's thread learns of the connection just with the Post below.
    m_shared->callbacks = std::move(callbacks);
    Network::Get().Post([connection = m_connection] { Network::Get().Add(connection); });
}

WebSocket::~WebSocket() {
    // The work holds the connection, which thus outlives this object. Posted calls run in order,
    // so Add and earlier texts come before the goodbye.
    Network::Get().Post([connection = m_connection] { connection->Close(); });
}

void WebSocket::Send(std::string text, std::function<void(bool)> done) {
    Network::Get().Post([connection = m_connection, text = std::move(text), done = std::move(done)] {
        connection->Send(text, done);
    });
}

void WebSocket::Ping(std::function<void(std::optional<double>)> done) {
    Network::Get().Post([connection = m_connection, done = std::move(done)] { connection->Ping(done); });
}

}  // namespace torvex
