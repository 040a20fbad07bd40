/*
 * Takes HTTP requests on a network thread of its own, queues them for other threads and writes
 * back their answers. A Session reads a request and hands it to Inner::Add; a worker gets it from
 * Server::Take and calls its answer, which posts the reply back to the network thread, where the
 * session writes it and reads on. A reply of 101 turns the connection into a WebSocket and ends
 * the session. The mutex guards the queue and the stop flag; connections, sockets and timers
 * belong to the network thread, so other threads reach them through asio::post.
 */
#include "backend/server.h"

#include <sys/resource.h>
#include <zlib.h>

#include <utility>  // Asio of Boost 1.74 forgets it

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket/rfc6455.hpp>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "backend/server_socket.h"
#include "core/error.h"
#include "core/log.h"

namespace torvex::backend {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
using Tcp = asio::ip::tcp;

constexpr uint32_t kLongestHeaders = 8 * 1024;
constexpr uint64_t kLongestJson = 64 * 1024;
constexpr uint64_t kLongestUpload = 1280 * 1024;  // a form with a ghost
constexpr std::string_view kUploads[] = {"/api/game/pvg/endrace", "/api/game/milestone/endrace"};
constexpr size_t kMostWaiting = 1024;
constexpr size_t kPackedFrom = 4 * 1024;
constexpr auto kPatience = std::chrono::seconds(60);  // between two requests of a connection
constexpr auto kPauseAfterError = std::chrono::milliseconds(100);

// A connection that brings requests, as long as it lives.
struct Peer {
    std::string address;
    std::chrono::steady_clock::time_point idleSince;  // while it brings no request
    bool isIdle = false;
    std::function<void()> close;
};

// Leaves some files for the database and its copies.
size_t MostConnections() {
    // Raises the soft limit to the hard one and reads it again, since setting it may fail. A limit
    // of 1024 gives 924 connections; a very high one is cut to 20,000 and gives 19,900.
    constexpr rlim_t kOtherFiles = 100, kMost = 20'000;
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
    getrlimit(RLIMIT_NOFILE, &files);
    return static_cast<size_t>(std::clamp<rlim_t>(files.rlim_cur, 2 * kOtherFiles, kMost) - kOtherFiles);
}

// As gzip; empty when that fails. At the quickest level: a tenth is left of a sync all the same.
std::string Pack(const std::string& text) {
    constexpr int kGzip = 15 + 16, kMemory = 8;
    z_stream stream{};
    if (deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, kGzip, kMemory, Z_DEFAULT_STRATEGY) != Z_OK)
        return "";
    // deflateBound gives room for the worst case, so a single deflate with Z_FINISH can do the
    // whole text.
    std::string packed(deflateBound(&stream, text.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
    stream.avail_in = static_cast<uInt>(text.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    const bool isWhole = deflate(&stream, Z_FINISH) == Z_STREAM_END;
    packed.resize(isWhole ? stream.total_out : 0);
    deflateEnd(&stream);
    return packed;
}

}  // namespace

// Ask in lower case, as OnRead stores the names that way. A missing header gives an empty text
// that outlives the request.
const std::string& HttpRequest::Header(const std::string& name) const {
    static const std::string none;
    const auto found = headers.find(name);
    return found == headers.end() ? none : found->second;
}

struct Server::Inner {
    // Stands first because the acceptor and the timer are made from it and have to be destroyed
    // before it.
    asio::io_context io{1};
    Tcp::acceptor acceptor{io};
    std::thread thread;

    std::mutex lock;
    std::condition_variable changed;
    std::deque<Waiting> waiting;
    bool isStopping = false;
    // Only the network thread uses these.
    std::vector<std::weak_ptr<WebSocket>> sockets;
    std::vector<std::weak_ptr<Peer>> peers;
    asio::steady_timer pause{io};
    const size_t mostConnections = MostConnections();

    // False when too many wait already. A socket's beginning and end are never left out.
    bool Add(Waiting request) {
        const std::lock_guard guard(lock);
        const bool mustWait = request.event == SocketEvent::Opened || request.event == SocketEvent::Closed;
        // Once stopping has begun even a socket's beginning or end is turned away, so the queue
        // can run empty.
        if (isStopping || (waiting.size() >= kMostWaiting && !mustWait)) return false;
        waiting.push_back(std::move(request));
        changed.notify_one();
        return true;
    }
    void Accept();
    bool MakeRoom(const std::string& address);
};

namespace {

// One connection: reads a request, waits for its answer, writes it, and reads the next.
class Session : public std::enable_shared_from_this<Session> {
public:
    using Upgrade = std::function<void(const std::shared_ptr<WebSocket>& socket)>;
    Session(Tcp::socket socket, std::shared_ptr<Peer> peer, Add add, Upgrade upgrade)
        : m_stream(std::move(socket)),
          m_peer(std::move(peer)),
          m_add(std::move(add)),
          m_upgrade(std::move(upgrade)) {}

    // Needs a session that is already held by a shared_ptr, so it can't be called from the
    // constructor.
    void Read() {
        m_peer->isIdle = true;
        m_peer->idleSince = std::chrono::steady_clock::now();
        // The session owns the peer, so a strong pointer back would keep both alive for good.
        m_peer->close = [weak = weak_from_this()] {
            if (const auto self = weak.lock()) self->m_stream.close();
        };
        m_parser.emplace();
        m_parser->header_limit(kLongestHeaders);
        // The path isn't known before the headers are read, so the larger limit applies first and
        // OnHeaders lowers it.
        m_parser->body_limit(kLongestUpload);
        // Covers headers and body together, as OnHeaders doesn't renew it: a request has to be
        // complete within this time.
        m_stream.expires_after(kPatience);
        http::async_read_header(
            m_stream, m_buffer, *m_parser,
            [self = shared_from_this()](beast::error_code error, size_t) { self->OnHeaders(error); });
    }

private:
    // A body that is too large isn't read.
    void OnHeaders(beast::error_code error) {
        if (error) return OnRead(error);
        const auto target = m_parser->get().target();
        const std::string_view path(target.data(), std::min(target.find('?'), target.size()));
        if (std::ranges::find(kUploads, path) == std::end(kUploads)) {
            // A body without a stated length counts as 0 here and is stopped by the lowered limit
            // while it is read.
            if (m_parser->content_length().value_or(0) > kLongestJson) return OnRead(http::error::body_limit);
            m_parser->body_limit(kLongestJson);
        }
        http::async_read(
            m_stream, m_buffer, *m_parser,
            [self = shared_from_this()](beast::error_code error, size_t) { self->OnRead(error); });
    }

    void OnRead(beast::error_code error) {
        // The rest of the body is still on its way, so the connection can't be used for another
        // request.
        if (error == http::error::body_limit)
            return Write({413, R"({"message":"The request is too large"})"}, false);
        if (error == http::error::header_limit)
            return Write({431, R"({"message":"The headers are too large"})"}, false);
        // No handler holds the session after this, so it ends here and its connection closes.
        if (error) return;  // the peer is gone, or speaks something else
        m_peer->isIdle = false;
        m_stream.expires_never();

        auto message = m_parser->release();
        HttpRequest request;
        request.method = std::string(message.method_string());
        std::string target(message.target());
        const size_t mark = std::min(target.find('?'), target.size());
        if (mark < target.size()) request.query = target.substr(mark + 1);
        request.path =
            target.substr(target.starts_with('/') ? 1 : 0, mark - (target.starts_with('/') ? 1 : 0));
        for (const auto& field : message) {
            std::string name(field.name_string());
            std::transform(name.begin(), name.end(), name.begin(),
                           [](unsigned char c) { return std::tolower(c); });
            request.headers[name] = std::string(field.value());
        }
        request.body = std::move(message.body());
        const bool keepAlive = message.keep_alive();
        m_unpacks = request.Header("accept-encoding").find("gzip") != std::string::npos;
        request.address = m_peer->address;
        // Whether the socket may open is decided by whoever answers, so the handshake is kept
        // until a 101 comes back.
        if (websocket::is_upgrade(message)) {
            m_handshake = std::move(message);
            m_handshakeRequest = request;
        }

        // May be called from another thread, and so only posts to the network thread. Each request
        // that was taken in needs its answer: until then there is no timeout, and MakeRoom doesn't
        // count the connection as idle.
        const auto answer = [weak = weak_from_this(), keepAlive,
                             executor = m_stream.get_executor()](HttpReply reply) {
            asio::post(executor, [weak, keepAlive, reply = std::move(reply)]() mutable {
                if (const auto self = weak.lock()) self->WriteLater(std::move(reply), keepAlive);
            });
        };
        // While neither a read nor a write is pending nothing else holds the session, and the
        // answer has just a weak pointer to it.
        m_self = shared_from_this();  // lives until the answer is written
        if (!m_add({std::move(request), answer})) answer({503, R"({"message":"Server busy"})"});
    }

    void WriteLater(HttpReply reply, bool keepAlive) {
        if (reply.delay <= 0) return Write(std::move(reply), keepAlive);
        m_delay.expires_after(std::chrono::milliseconds(static_cast<int64_t>(reply.delay * 1000)));
        m_delay.async_wait([self = shared_from_this(), reply = std::move(reply),
                            keepAlive](beast::error_code) { self->Write(reply, keepAlive); });
    }

    void OpenSocket() {
        m_stream.expires_never();
        // The stream moves into the WebSocket, so the session can do nothing more and lets go of
        // itself. Its peer goes with it, and the connection counts among the sockets from now on.
        m_upgrade(OpenWebSocket(std::move(m_stream), *m_handshake, std::move(m_handshakeRequest), m_add));
        m_self.reset();
    }

    void Write(HttpReply reply, bool keepAlive) {
        if (reply.status == 101 && m_handshake) return OpenSocket();
        if (reply.status == 101) reply = {400, R"({"message":"Only a WebSocket can be opened here"})"};
        // The member still holds the last reply of this connection, whose gzip header must not
        // stay. It is a member because async_write needs it until the end.
        m_reply = {};
        m_reply.result(static_cast<unsigned>(reply.status));
        m_reply.set(http::field::content_type, reply.contentType);
        m_reply.keep_alive(keepAlive);
        if (m_unpacks && reply.body.size() >= kPackedFrom)
            if (std::string packed = Pack(reply.body); !packed.empty()) {
                reply.body = std::move(packed);
                m_reply.set(http::field::content_encoding, "gzip");
            }
        m_reply.body() = std::move(reply.body);
        m_reply.prepare_payload();
        m_stream.expires_after(kPatience);
        http::async_write(m_stream, m_reply,
                          [self = shared_from_this(), keepAlive](beast::error_code error, size_t) {
                              // The handler's own pointer keeps the session alive up to here. Read
                              // takes a new one; without it the session ends after the sending
                              // side is shut.
                              self->m_self.reset();
                              if (!error && keepAlive) return self->Read();
                              beast::error_code ignored;
                              self->m_stream.socket().shutdown(Tcp::socket::shutdown_send, ignored);
                          });
    }

    beast::tcp_stream m_stream;
    std::shared_ptr<Peer> m_peer;
    Add m_add;
    Upgrade m_upgrade;
    std::optional<http::request<http::string_body>> m_handshake;  // of a connection that becomes a WebSocket
    HttpRequest m_handshakeRequest;
    beast::flat_buffer m_buffer;
    std::optional<http::request_parser<http::string_body>> m_parser;
    http::response<http::string_body> m_reply;
    asio::steady_timer m_delay{m_stream.get_executor()};
    std::shared_ptr<Session> m_self;
    bool m_unpacks = false;  // the peer, what is sent as gzip
};

}  // namespace

// The connection that has been idle for longest gives way, first among those of the same address. False when all are
// busy.
bool Server::Inner::MakeRoom(const std::string& address) {
    std::erase_if(peers, [](const auto& peer) { return peer.expired(); });
    std::erase_if(sockets, [](const auto& socket) { return socket.expired(); });
    size_t ofAddress = 0;
    std::shared_ptr<Peer> idlest, idlestOfAddress;
    const auto choose = [](std::shared_ptr<Peer>& longest, const std::shared_ptr<Peer>& peer) {
        if (peer->isIdle && (!longest || peer->idleSince < longest->idleSince)) longest = peer;
    };
    for (const auto& one : peers) {
        const std::shared_ptr<Peer> peer = one.lock();
        choose(idlest, peer);
        if (peer->address != address) continue;
        ++ofAddress;
        choose(idlestOfAddress, peer);
    }
    // With room for 924 connections one address gets at most 693, so it can't take all the places.
    const size_t mostOfAddress = mostConnections * 3 / 4;
    if (peers.size() + sockets.size() < mostConnections && ofAddress < mostOfAddress) return true;
    // An address at its own limit has to give up one of its own, even when others have been idle
    // for longer. Otherwise the total is full and the idlest of all leaves.
    const std::shared_ptr<Peer>& leaves = ofAddress >= mostOfAddress ? idlestOfAddress : idlest;
    if (!leaves) return false;
    // Closing only makes the pending read fail later, and until then the peer is still in the
    // list. Without this it could be chosen again.
    leaves->isIdle = false;
    leaves->close();
    return true;
}

void Server::Inner::Accept() {
    acceptor.async_accept([this](beast::error_code error, Tcp::socket socket) {
        if (error == asio::error::operation_aborted) return;
        if (error) {  // such as too many open files: it would come again at once
            pause.expires_after(kPauseAfterError);
            return pause.async_wait([this](beast::error_code stopped) {
                if (!stopped) Accept();
            });
        }
        // Fails when the peer has already left. Then, as when there is no room, the socket closes
        // at the end of this handler.
        const auto from = socket.remote_endpoint(error);
        if (!error && MakeRoom(from.address().to_string())) {
            socket.set_option(Tcp::no_delay(true), error);
            const auto peer = std::make_shared<Peer>();
            peer->address = from.address().to_string();
            peers.push_back(peer);
            const auto add = [this](Waiting request) { return Add(std::move(request)); };
            const auto upgrade = [this](const std::shared_ptr<WebSocket>& opened) {
                std::erase_if(sockets, [](const auto& one) { return one.expired(); });
                sockets.push_back(opened);
            };
            std::make_shared<Session>(std::move(socket), peer, add, upgrade)->Read();
        }
        Accept();
    });
}

Server::Server(const Options& options) : m_inner(std::make_unique<Inner>()) {
    beast::error_code error;
    const auto address = asio::ip::make_address(options.address, error);
    if (error) throw Error("\"" + options.address + "\" is no address");
    const Tcp::endpoint endpoint(address, options.port);
    Tcp::acceptor& acceptor = m_inner->acceptor;
    acceptor.open(endpoint.protocol());
    acceptor.set_option(asio::socket_base::reuse_address(true));
    acceptor.bind(endpoint, error);
    // Of two that start at once both may bind the same port, and the second only fails here.
    if (!error) acceptor.listen(Tcp::acceptor::max_listen_connections, error);
    if (error) throw Error("can't listen on port " + std::to_string(options.port) + ": " + error.message());
    // Has to come before the thread starts: run() returns at once when there is nothing to wait
    // for.
    m_inner->Accept();
    m_inner->thread = std::thread([inner = m_inner.get()] { inner->io.run(); });
}

// The thread uses Inner and must end before it goes. Any caller of Take has to be back by then
// too. io.stop may drop the goodbyes that Stop has just posted, so call Stop some time earlier if
// the WebSockets should get them.
Server::~Server() {
    Stop();
    m_inner->io.stop();
    m_inner->thread.join();
}

// Tells the port really in use, also when the options asked for port 0.
uint16_t Server::Port() const { return m_inner->acceptor.local_endpoint().port(); }

// Blocks until there is a request or the server stops. After Stop it still hands out what is
// waiting; for a positive most, an empty result then tells the worker to end.
std::vector<Waiting> Server::Take(size_t most) {
    std::unique_lock guard(m_inner->lock);
    m_inner->changed.wait(guard, [this] { return m_inner->isStopping || !m_inner->waiting.empty(); });
    std::vector<Waiting> taken;
    while (!m_inner->waiting.empty() && taken.size() < most) {
        taken.push_back(std::move(m_inner->waiting.front()));
        m_inner->waiting.pop_front();
    }
    return taken;
}

// Can be called from any thread, and more than once. Connections are still accepted afterwards,
// but Add refuses their requests, so they get a 503.
void Server::Stop() {
    const std::lock_guard guard(m_inner->lock);
    m_inner->isStopping = true;
    m_inner->changed.notify_all();
    asio::post(m_inner->io, [inner = m_inner.get()] {
        for (const auto& socket : inner->sockets)
            if (const auto open = socket.lock()) open->Close(websocket::close_code::going_away);
    });
}

}  // namespace torvex::backend
