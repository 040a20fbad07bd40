/*
 * Answers the game's HTTP requests from inside the test's own thread. After a frame, AfterFrame
 * takes at most one waiting connection; Serve reads the request, notes it, gets a reply and queues
 * the bytes with the time they are due. AfterFrame then sends what is due and closes the
 * connection. Nothing is answered unless frames are run, so a test has to keep running them while
 * it waits.
 */
#include "platform/scripted_server.h"

#include <netinet/in.h>
#include <poll.h>
#include <unistd.h>

#include "core/list.h"
#include "engine/app/arguments.h"
#include "engine/app/other_day.h"

namespace torvex::game {
namespace {

void SetArguments(std::vector<std::string> words) {
    std::vector<char*> pointers;
    for (std::string& word : words) pointers.push_back(word.data());
    Arguments::Set(static_cast<int>(pointers.size()), pointers.data());
}

// False means that the peer has closed, failed or been silent for too long, and it ends the loops
// that call this.
bool ReadMore(int peer, std::string& bytes) {
    const std::string more = Listener::Read(peer);
    bytes += more;
    return !more.empty();
}

backend::HttpRequest ReadRequest(int peer) {
    std::string bytes;
    // The head may come in pieces, so it is read up to the blank line. What came behind that is
    // already part of the body.
    while (bytes.find("\r\n\r\n") == bytes.npos)
        if (!ReadMore(peer, bytes)) return {};
    const size_t headEnd = bytes.find("\r\n\r\n");
    const std::vector<std::string> lines = SplitLines(bytes.substr(0, headEnd)), first = Split(lines[0], ' ');
    // The leading slash is dropped: "/miles" becomes "miles", the form that scripts and tests use.
    backend::HttpRequest request{first[0], first[1].substr(1),        "",
                                 {},       bytes.substr(headEnd + 4), "127.0.0.1"};
    for (const std::string& line : GetRange(lines, 1)) {
        std::string name = line.substr(0, line.find(':'));
        // Header names may come in any case, so they are stored in small letters and have to be
        // looked up that way.
        std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::tolower(c); });
        // Skips the colon and the blank. The limit is for a header without a value: in "Host:" the
        // name has 4 letters, 4 + 2 is past the end at 5, and the value is empty.
        request.headers[name] = line.substr(std::min(name.size() + 2, line.size()));
    }
    // Without this header the length is 0 and no body is waited for.
    const size_t length = std::strtoul(request.Header("content-length").c_str(), nullptr, 10);
    while (request.body.size() < length && ReadMore(peer, request.body)) {
    }
    return request;
}

}  // namespace

// Non-blocking, so Accept returns at once when nobody is there and doesn't hold up the frame.
Listener::Listener() : m_socket(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {
    sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    auto* const any = reinterpret_cast<sockaddr*>(&address);
    // Port 0 lets the system choose a free one, and getsockname then tells which it was.
    if (bind(m_socket, any, size) != 0 || listen(m_socket, 8) != 0 || getsockname(m_socket, any, &size) != 0)
        throw Error("the test has no port");
    m_port = ntohs(address.sin_port);
}

Listener::~Listener() { close(m_socket); }
int Listener::Accept() const { return accept4(m_socket, nullptr, nullptr, SOCK_CLOEXEC); }

std::string Listener::Read(int peer) {
    char bytes[4096];
    pollfd ready{peer, POLLIN, 0};
    // Waits up to five seconds. A timeout, a closed connection and an error all end as an empty
    // text.
    const ssize_t count = poll(&ready, 1, 5000) > 0 ? read(peer, bytes, sizeof bytes) : 0;
    return {bytes, static_cast<size_t>(std::max<ssize_t>(count, 0))};
}

ScriptedServer::ScriptedServer() {
    // The folder is made before the backend that keeps its data there.
    std::filesystem::create_directories(DataFolder() + "/backend");
    m_pipeline = std::make_unique<backend::Pipeline>(
        backend::Pipeline::Setup{DataFolder() + "/backend", TORVEX_SOURCE "/content/tables", true});
    m_pipeline->SetClock(OtherDay::SecondsAhead());
    // The game learns the server's address from its arguments, so they are set before a test
    // starts it.
    SetArguments({"game", "--server", Address()});
}

ScriptedServer::~ScriptedServer() { SetArguments({"game"}); }

std::string ScriptedServer::Paths() { return Join(Map(std::exchange(m_seen, {}), &Seen::path), " "); }

void ScriptedServer::AfterFrame() {
    if (const int peer = m_listener.Accept(); peer >= 0) Serve(peer);
    // An answer without delay goes out in the same frame it was asked for; a delayed one stays in
    // the list until its time.
    std::erase_if(m_answers, [](const Sending& answer) {
        if (Clock::RealTime() < answer.time) return false;
        // Without MSG_NOSIGNAL, a client that has already hung up would end the whole test with a
        // signal.
        send(answer.peer, answer.bytes.data(), answer.bytes.size(), MSG_NOSIGNAL);
        close(answer.peer);
        return true;
    });
}

void ScriptedServer::Serve(int peer) {
    const backend::HttpRequest request = ReadRequest(peer);
    if (!request.path.starts_with("store/") && !request.path.starts_with("campaigns/") &&
        !request.path.starts_with("promotions/"))
        m_seen.push_back({request, Clock::RealTime()});
    const backend::HttpReply reply = Reply(request);
    std::string bytes =
        Format("HTTP/1.1 {0} So\r\nConnection: close\r\nContent-Type: {1}\r\nContent-Length: {2}\r\n\r\n{3}",
               std::max(reply.status, 200), reply.contentType, reply.body.size(), reply.body);
    if (reply.status == kHangUp) bytes.clear();
    // The head still promises the full length, so the client can tell that the end is missing.
    if (reply.status == kCutShort) bytes.resize(bytes.size() / 2);
    m_answers.push_back({Clock::RealTime() + reply.delay, peer, bytes});
}

backend::HttpReply ScriptedServer::Reply(const backend::HttpRequest& request) {
    // An outage comes before the scripts and leaves them unused for later.
    if (m_outage) return {*m_outage, "{}"};
    backend::HttpReply reply;
    if (auto& script = m_script[request.path]; !script.empty()) {
        reply = script.front();
        script.pop_front();
        return reply;
    }
    // The reply is a local that the callback fills, so this counts on the callback having run when
    // Run returns.
    m_pipeline->Run({{request, [&](backend::HttpReply answer) { reply = std::move(answer); }}});
    if (m_tamper) m_tamper(request.path, reply.body);
    return reply;
}

}  // namespace torvex::game
