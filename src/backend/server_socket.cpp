/*
 * Runs one WebSocket from its handshake to its end. What happens on it goes through m_add as
 * Waiting entries, while Send and Close come from outside and are posted to the stream's executor,
 * where the callbacks run too. Each pending callback holds a shared pointer, so the session lives
 * as long as a read, a write or the timer is under way. Hang only starts the closing: the open
 * read then fails, and its End reports Closed.
 */
#include "backend/server_socket.h"

#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>

namespace torvex::backend {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;

constexpr size_t kLongestFrame = 4 * 1024;
constexpr size_t kMostUnsentFrames = 256;
constexpr int kMostFrames = 100;                      // from one socket between two looks for news
constexpr auto kPatience = std::chrono::seconds(60);  // between two signs of life
constexpr auto kTimeBetweenNews = std::chrono::seconds(10);

// A read is always open, since pings are answered only then.
class SocketSession : public WebSocket, public std::enable_shared_from_this<SocketSession> {
public:
    SocketSession(beast::tcp_stream stream, Add add) : m_stream(std::move(stream)), m_add(std::move(add)) {}

    void Accept(const Handshake& handshake, HttpRequest request) {
        // It asks for the sign of life itself: a game that hardly draws may be slow to ping.
        websocket::stream_base::timeout patience{kPatience, kPatience, true};
        m_stream.set_option(patience);
        m_stream.read_message_max(kLongestFrame);
        m_stream.async_accept(handshake, [self = shared_from_this(),
                                          request = std::move(request)](beast::error_code error) mutable {
            // A handshake that fails tells nothing: without Opened there is no Closed either.
            if (error) return;
            self->m_isOpen = true;
            self->Tell(SocketEvent::Opened, std::move(request));
            self->Read();
            self->WaitForNews();
        });
    }

    void Send(std::string frame) override {
        Post([frame = std::move(frame)](SocketSession& self) mutable {
            // The frame being sent counts too, so with 256 in the queue the next one hangs up on a
            // peer that reads too slowly.
            if (self.m_unsent.size() >= kMostUnsentFrames)
                return self.Hang(websocket::close_code::try_again_later);
            self.m_unsent.push_back(std::move(frame));
            // Beast allows one write at a time. A longer queue means that one is under way, and
            // its callback goes on with the next frame.
            if (self.m_unsent.size() == 1) self.Write();
        });
    }
    void Close(uint16_t code) override {
        Post([code](SocketSession& self) { self.Hang(code); });
    }

private:
    // The weak pointer keeps posted work from prolonging the session's life. m_isOpen is looked at
    // only when the work runs, so frames sent before the handshake is done or after Hang are
    // dropped.
    void Post(std::function<void(SocketSession&)> work) {
        asio::post(m_stream.get_executor(), [weak = weak_from_this(), work = std::move(work)] {
            if (const auto self = weak.lock(); self && self->m_isOpen) work(*self);
        });
    }
    void Tell(SocketEvent event, HttpRequest request = {}) {
        if (!m_add({std::move(request), nullptr, event, shared_from_this()}))
            Hang(websocket::close_code::try_again_later);
    }

    void Read() {
        m_stream.async_read(m_buffer, [self = shared_from_this()](beast::error_code error, size_t) {
            if (error) return self->End();
            // The 100th frame since the last look still passes, the 101st hangs up. Reading goes
            // on even then, without telling of frames, until an error leads to End.
            if (++self->m_frames > kMostFrames) self->Hang(websocket::close_code::policy_error);
            HttpRequest frame;
            frame.body = beast::buffers_to_string(self->m_buffer.data());
            self->m_buffer.clear();
            if (self->m_isOpen) self->Tell(SocketEvent::Received, std::move(frame));
            self->Read();
        });
    }
    // The buffer only points into the front string, so that is popped after the write. If the
    // write fails it stays, and Send finds the queue filled and starts no other.
    void Write() {
        m_stream.text(true);
        m_stream.async_write(asio::buffer(m_unsent.front()),
                             [self = shared_from_this()](beast::error_code error, size_t) {
                                 if (error) return;  // the open read learns of it too
                                 self->m_unsent.pop_front();
                                 if (!self->m_unsent.empty()) self->Write();
                             });
    }
    void WaitForNews() {
        m_news.expires_after(kTimeBetweenNews);
        m_news.async_wait([self = shared_from_this()](beast::error_code error) {
            if (error || !self->m_isOpen) return;
            self->m_frames = 0;
            self->Tell(SocketEvent::Due);
            self->WaitForNews();
        });
    }
    void Hang(uint16_t code) {
        if (!std::exchange(m_isOpen, false)) return;
        m_stream.async_close(websocket::close_reason(code),
                             [self = shared_from_this()](beast::error_code) {});
    }
    void End() {
        m_isOpen = false;
        // Otherwise the timer would hold the session for up to ten more seconds.
        m_news.cancel();
        m_add({{}, nullptr, SocketEvent::Closed, shared_from_this()});
    }

    websocket::stream<beast::tcp_stream> m_stream;
    Add m_add;
    beast::flat_buffer m_buffer;
    std::deque<std::string> m_unsent;  // the first one is being sent
    // Takes its executor from m_stream, which must therefore be declared before it.
    asio::steady_timer m_news{m_stream.get_executor()};
    int m_frames = 0;
    bool m_isOpen = false;
};

}  // namespace

std::shared_ptr<WebSocket> OpenWebSocket(beast::tcp_stream stream, const Handshake& handshake,
                                         HttpRequest request, Add add) {
    const auto socket = std::make_shared<SocketSession>(std::move(stream), std::move(add));
    socket->Accept(handshake, std::move(request));
    return socket;
}

}  // namespace torvex::backend
