#include "engine/net/websocket.h"

#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <deque>
#include <thread>

#include "core/error.h"
#include "engine/app/main_thread.h"

namespace torvex {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using Error = beast::error_code;
using Tcp = asio::ip::tcp;

constexpr auto kPingTimeout = std::chrono::seconds(5);
constexpr auto kConnectTimeout = std::chrono::seconds(15);

// The thread of all connections.
struct Network {
    asio::io_context io{1};
    asio::executor_work_guard<asio::io_context::executor_type> work{io.get_executor()};
    asio::ssl::context tls{asio::ssl::context::tls_client};
    std::thread thread;

    Network() {
        tls.set_default_verify_paths();
        tls.set_verify_mode(asio::ssl::verify_peer);
        thread = std::thread([this] { io.run(); });
    }
    ~Network() {
        io.stop();
        thread.join();
    }
    static Network& Get() {
        static Network network;
        return network;
    }
};

struct Url {
    std::string host, port, target;
    bool isSecure = false;

    explicit Url(std::string_view text) {
        isSecure = text.starts_with("wss://");
        if (!isSecure && !text.starts_with("ws://")) throw torvex::Error("no address of a WebSocket");
        text.remove_prefix(isSecure ? 6 : 5);
        const std::string_view authority = text.substr(0, text.find('/'));
        target = authority.size() < text.size() ? text.substr(authority.size()) : "/";
        const size_t colon = authority.rfind(':');
        const bool hasPort = colon != authority.npos && authority.find(']', colon) == authority.npos;
        host = authority.substr(0, hasPort ? colon : authority.npos);
        port = hasPort ? authority.substr(colon + 1) : isSecure ? "443" : "80";
    }
    std::string HostName() const {  // without the brackets of an IPv6 address
        return host.starts_with('[') ? host.substr(1, host.size() - 2) : host;
    }
};

}  // namespace

// Everything but Tell's work runs on the network's thread. Waiting handlers keep the connection alive.
class WebSocket::Connection : public std::enable_shared_from_this<Connection> {
public:
    explicit Connection(const std::shared_ptr<Shared>& shared) : m_shared(shared) {}
    virtual ~Connection() = default;
    virtual void Connect() = 0;
    virtual void Send(std::string text, std::function<void(bool)> done) = 0;
    virtual void Ping(std::function<void(std::optional<double>)> done) = 0;
    virtual void Close() = 0;

    static std::shared_ptr<Connection> Make(const std::shared_ptr<Shared>& shared, const std::string& url);

    // On the main thread, unless the owner has dropped the connection by then.
    void Tell(std::function<void(Shared&)> what) const {
        MainThread::Post([shared = m_shared, what = std::move(what)] {
            if (const auto owned = shared.lock()) what(*owned);
        });
    }

private:
    std::weak_ptr<Shared> m_shared;
};

namespace {

template <class Stream>
class Channel : public WebSocket::Connection {
public:
    template <class... A>
    Channel(const std::shared_ptr<WebSocket::Shared>& shared, Url url, A&... tls)
        : Connection(shared), m_url(std::move(url)), m_stream(Network::Get().io, tls...) {}

    void Connect() override {
        m_resolver.async_resolve(m_url.HostName(), m_url.port,
                                 On([this](const Tcp::resolver::results_type& found) {
                                     beast::get_lowest_layer(m_stream).expires_after(kConnectTimeout);
                                     beast::get_lowest_layer(m_stream).async_connect(
                                         found, On([this](const Tcp::endpoint&) { OnReached(); }));
                                 }));
    }

    void Send(std::string text, std::function<void(bool)> done) override {
        m_outgoing.push_back({std::move(text), std::move(done)});
        if (m_outgoing.size() == 1) SendNext();
    }

    void Ping(std::function<void(std::optional<double>)> done) override {
        m_pingTime = std::chrono::steady_clock::now();
        m_onPong = std::move(done);
        m_pingTimer.expires_after(kPingTimeout);
        m_pingTimer.async_wait([self = shared_from_this(), this](const Error& error) {
            if (!error) AnswerPing(std::nullopt);
        });
        m_stream.async_ping({}, [self = shared_from_this()](const Error&) {});
    }

    void Close() override {
        if (m_isEnding) return;
        m_isEnding = true;
        m_pingTimer.cancel();
        m_resolver.cancel();
        if (m_stream.is_open())
            m_stream.async_close(websocket::close_code::normal, [self = shared_from_this()](const Error&) {});
        else
            beast::get_lowest_layer(m_stream).cancel();
    }

private:
    // A handler that keeps the connection, and ends it when the step before has failed.
    template <class F>
    auto On(F next) {
        return [self = shared_from_this(), this, next](const Error& error, const auto&... result) {
            if (error)
                Fail(error);
            else
                next(result...);
        };
    }

    void OnReached() {
        if constexpr (!std::is_same_v<Stream, beast::tcp_stream>) {
            auto& tls = m_stream.next_layer();
            SSL_set_tlsext_host_name(tls.native_handle(), m_url.HostName().c_str());
            tls.set_verify_callback(asio::ssl::host_name_verification(m_url.HostName()));
            tls.async_handshake(asio::ssl::stream_base::client, On([this] { Greet(); }));
        } else {
            Greet();
        }
    }

    void Greet() {
        beast::get_lowest_layer(m_stream).expires_never();
        m_stream.set_option(
            websocket::stream_base::timeout{kConnectTimeout, websocket::stream_base::none(), false});
        m_stream.control_callback([this](websocket::frame_type kind, beast::string_view) {
            if (kind != websocket::frame_type::pong) return;
            const std::chrono::duration<double> time = std::chrono::steady_clock::now() - m_pingTime;
            AnswerPing(time.count());
        });
        m_stream.async_handshake(m_url.host + ":" + m_url.port, m_url.target, On([this] {
                                     Tell([](WebSocket::Shared& shared) {
                                         shared.state = WebSocket::State::Open;
                                         shared.callbacks.onOpen();
                                     });
                                     Read();
                                 }));
    }

    void Read() {
        m_stream.async_read(m_buffer, On([this](size_t) {
                                Tell([text = beast::buffers_to_string(m_buffer.data())](
                                         WebSocket::Shared& shared) { shared.callbacks.onMessage(text); });
                                m_buffer.clear();
                                Read();
                            }));
    }

    void SendNext() {
        m_stream.async_write(asio::buffer(m_outgoing.front().text),
                             [self = shared_from_this(), this](const Error& error, size_t) {
                                 Tell([done = std::move(m_outgoing.front().done),
                                       isSent = !error](WebSocket::Shared&) { done(isSent); });
                                 m_outgoing.pop_front();
                                 if (!m_outgoing.empty()) SendNext();
                             });
    }

    void AnswerPing(std::optional<double> seconds) {
        m_pingTimer.cancel();
        if (!m_onPong) return;
        Tell([done = std::exchange(m_onPong, nullptr), seconds](WebSocket::Shared&) { done(seconds); });
    }

    void Fail(const Error& error) {
        if (m_isEnding) return;
        m_isEnding = true;
        m_pingTimer.cancel();
        const bool isGoodbye = error == websocket::error::closed;
        const websocket::close_reason& said = m_stream.reason();
        const int code = isGoodbye && said.code != websocket::close_code::none ? said.code : WebSocket::kLost;
        const std::string reason(said.reason.c_str(), said.reason.size());
        Tell([=, message = error.message()](WebSocket::Shared& shared) {
            if (!isGoodbye) shared.callbacks.onError(message);
            shared.state = WebSocket::State::Closed;
            shared.callbacks.onClose(reason, code);
        });
    }

    struct Outgoing {
        std::string text;
        std::function<void(bool)> done;
    };

    Url m_url;
    Tcp::resolver m_resolver{Network::Get().io};
    websocket::stream<Stream> m_stream;
    beast::flat_buffer m_buffer;
    std::deque<Outgoing> m_outgoing;  // the first one is under way
    asio::steady_timer m_pingTimer{Network::Get().io};
    std::chrono::steady_clock::time_point m_pingTime;
    std::function<void(std::optional<double>)> m_onPong;
    bool m_isEnding = false;
};

}  // namespace

std::shared_ptr<WebSocket::Connection> WebSocket::Connection::Make(const std::shared_ptr<Shared>& shared,
                                                                   const std::string& url) {
    Url parts(url);
    if (parts.isSecure)
        return std::make_shared<Channel<beast::ssl_stream<beast::tcp_stream>>>(shared, std::move(parts),
                                                                               Network::Get().tls);
    return std::make_shared<Channel<beast::tcp_stream>>(shared, std::move(parts));
}

WebSocket::WebSocket(const std::string& url, Callbacks callbacks)
    : m_shared(std::make_shared<Shared>()), m_connection(Connection::Make(m_shared, url)) {
    m_shared->callbacks = std::move(callbacks);
    asio::post(Network::Get().io, [connection = m_connection] { connection->Connect(); });
}

WebSocket::~WebSocket() {
    asio::post(Network::Get().io, [connection = m_connection] { connection->Close(); });
}

void WebSocket::Send(std::string text, std::function<void(bool)> done) {
    asio::post(Network::Get().io,
               [connection = m_connection, text = std::move(text), done = std::move(done)]() mutable {
                   connection->Send(std::move(text), std::move(done));
               });
}

void WebSocket::Ping(std::function<void(std::optional<double>)> done) {
    asio::post(Network::Get().io,
               [connection = m_connection, done = std::move(done)] { connection->Ping(done); });
}

}  // namespace torvex
