// The game's WebSocket against a server that does what real ones do only now and then.
#include "engine/net/websocket.h"

#include <sys/socket.h>
#include <unistd.h>

#include "core/crypto.h"
#include "platform/scripted_server.h"

namespace torvex::game {
namespace {

// Frame kinds of the WebSocket protocol. kLast is the bit that marks the final piece of a message;
// pieces after the first are sent as kRest.
constexpr uint8_t kRest = 0, kText = 1, kGoodbye = 8, kPing = 9, kPong = 10, kLast = 0x80;

// Builds an unmasked frame, as servers send them. Up to 125 bytes the length fits the second byte,
// so "hello" gets 5. Longer texts get 127 there and the length in eight bytes, highest first:
// 2097152 becomes 00 00 00 00 00 20 00 00.
std::string Frame(uint8_t kind, const std::string& text) {
    std::string frame{static_cast<char>(kind)};
    const int lengthBytes = text.size() < 126 ? 0 : 8;
    frame += static_cast<char>(lengthBytes == 0 ? text.size() : 127);
    for (int i = lengthBytes - 1; i >= 0; --i) frame += static_cast<char>(text.size() >> (8 * i));
    return frame + text;
}

class WebSocketClient : public FreshDevice {
protected:
    ~WebSocketClient() override { HangUp(); }

    // Connects the game and plays the server's side of the handshake. The game may not have read
    // the reply yet when this returns, so a test that needs the connection waits for "open" in
    // events.
    void Open() {
        events.clear();
        socket.emplace("ws://127.0.0.1:" + std::to_string(m_listener.Port()) + "/club?a=b",
                       WebSocket::Callbacks{[this] { events += "open"; },
                                            [this](const std::string& text) { events += ", " + text; },
                                            [this](const std::string&) { events += ", error"; },
                                            [this](const std::string& reason, int code) {
                                                events += ", closed " + std::to_string(code) + " " + reason;
                                            }});
        // Accepting is tried again while the game runs, since the game has to run to connect at
        // all.
        ASSERT_TRUE(RunUntil([this] { return m_peer >= 0 || (m_peer = m_listener.Accept()) >= 0; }));
        std::string request;
        while (request.find("\r\n\r\n") == request.npos) request += Listener::Read(m_peer);
        EXPECT_TRUE(request.starts_with("GET /club?a=b HTTP/1.1\r\n"));
        const std::string header = "Sec-WebSocket-Key: ";
        const size_t from = request.find(header) + header.size();
        const std::string key = request.substr(from, request.find('\r', from) - from);
        // The client accepts the upgrade only if this value is the Base64 of the SHA-1 of its own
        // key followed by the protocol's fixed id.
        Say("HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
            "Sec-WebSocket-Accept: " +
            ToBase64(Sha1(key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11")) + "\r\n\r\n");
    }
    void Say(std::string_view bytes) {
        while (!bytes.empty()) {
            // send() may take only a part, hence the loop. MSG_NOSIGNAL keeps a connection the
            // game has closed from killing the test program with SIGPIPE.
            const ssize_t sent = send(m_peer, bytes.data(), bytes.size(), MSG_NOSIGNAL);
            if (sent <= 0) return;  // the game has closed it
            bytes.remove_prefix(static_cast<size_t>(sent));
        }
    }
    // The text of the game's next frame, of that kind.
    std::string Hear(uint8_t kind) {
        std::string frame;
        EXPECT_TRUE(RunUntil([&] { return !frame.empty() || !(frame = Listener::Read(m_peer)).empty(); }));
        // A client's frame has two bytes of header and four of mask before its text. This holds
        // for texts under 126 bytes, which is what the tests send.
        if (frame.size() < 6) return "nothing";
        EXPECT_EQ(static_cast<uint8_t>(frame[0]), kLast | kind);
        std::string text = frame.substr(6);
        // Undoes the mask: byte i was combined with mask byte i % 4, and the mask starts at byte
        // 2.
        for (size_t i = 0; i < text.size(); ++i) text[i] = static_cast<char>(text[i] ^ frame[2 + i % 4]);
        return text;
    }
    void HangUp() {
        // Setting -1 makes a second call harmless and lets the next Open() accept a new
        // connection.
        if (m_peer >= 0) close(std::exchange(m_peer, -1));
    }

    std::optional<WebSocket> socket;
    std::string events;

private:
    const Clock::Hold m_hold;  // the socket answers in real time
    Listener m_listener;
    int m_peer = -1;
};

TEST_F(WebSocketClient, HearsWhatTheServerSays) {
    std::string many, manyHeard = "open";
    for (int i = 0; i < 100; ++i) {
        many += Frame(kLast | kText, std::to_string(i));
        manyHeard += ", " + std::to_string(i);
    }
    // The first two bytes are the code, highest first: 0x0FA1 is 4001. The reason follows.
    const std::string goodbye = Frame(kLast | kGoodbye, "\x0f\xa1why");
    struct Case {
        const char* name;
        std::string said, expected;
    };
    // A close code is passed on when the server gave one. Otherwise the game hears 1006, after an
    // error if the connection was lost or the message was too large. Pieces arrive as one message
    // even with a ping between them.
    const Case cases[] = {
        {"in one piece", Frame(kLast | kText, "hello") + goodbye, "open, hello, closed 4001 why"},
        {"in two pieces with a ping between them",
         Frame(kText, "hel") + Frame(kLast | kPing, "?") + Frame(kLast | kRest, "lo") + goodbye,
         "open, hello, closed 4001 why"},
        {"more than a frame of the game takes", many + goodbye, manyHeard + ", closed 4001 why"},
        {"a goodbye without a word", Frame(kLast | kGoodbye, ""), "open, closed 1006 "},
        {"a lost connection", "", "open, error, closed 1006 "},
        {"a message that would fill the memory", Frame(kLast | kText, std::string(2 << 20, 'a')),
         "open, error, closed 1006 "},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Open();
        Say(c.said);
        if (c.said.empty()) HangUp();
        EXPECT_TRUE(RunUntil([&] { return events.find("closed") != events.npos; }));
        EXPECT_EQ(events, c.expected);
        EXPECT_EQ(socket->GetState(), WebSocket::State::Closed);
        HangUp();
    }
}

TEST_F(WebSocketClient, TellsWhetherItWasHeard) {
    Open();
    ASSERT_TRUE(RunUntil([&] { return events == "open"; }));
    // Stays empty until the callback runs, which tells "no answer yet" from "not sent".
    std::optional<bool> isSent;
    socket->Send("hello", [&](bool sent) { isSent = sent; });
    EXPECT_EQ(Hear(kText), "hello");
    EXPECT_TRUE(RunUntil([&] { return isSent.has_value(); }));
    EXPECT_EQ(isSent, true);

    std::optional<double> seconds;
    // A ping without an answer is stored as -1, so the check for at least 0 fails on it.
    socket->Ping([&](std::optional<double> answer) { seconds = answer.value_or(-1); });
    Hear(kPing);
    Say(Frame(kLast | kPong, ""));
    EXPECT_TRUE(RunUntil([&] { return seconds.has_value(); }));
    EXPECT_GE(seconds, 0);

    socket.reset();
    // Destroying the socket says goodbye with 0x03E8, code 1000 for a normal end. The game's own
    // callbacks stay silent, so events still holds just "open".
    EXPECT_EQ(Hear(kGoodbye), "\x03\xe8");
    EXPECT_EQ(events, "open");
}

}  // namespace
}  // namespace torvex::game
