// The real backend behind a port of the test's own, served between two frames. A script can answer in its place.
#pragma once

#include <deque>

#include "backend/pipeline.h"
#include "platform/fresh_device.h"

namespace torvex::game {

// A port on this machine. It takes connections without waiting for them.
class Listener {
public:
    Listener();
    ~Listener();
    int Port() const { return m_port; }
    int Accept() const;                 // -1 when nobody is there
    static std::string Read(int peer);  // what has come; empty when nothing does for a while

private:
    int m_socket, m_port;
};

class ScriptedServer : public FreshDevice {
protected:
    static constexpr int kHangUp = 0,
                         kCutShort = 1;  // as a status: the connection ends before the answer does

    ScriptedServer();
    ~ScriptedServer() override;

    std::string Address() const { return "http://127.0.0.1:" + std::to_string(m_listener.Port()) + "/"; }
    // The next request of this path gets this answer and doesn't reach the backend.
    void Script(const std::string& path, int status, const std::string& body = "{}",
                const std::string& contentType = "application/json") {
        m_script[path].push_back({status, body, contentType});
    }
    std::string Paths();  // of the requests since the last question
    void AfterFrame() override;
    virtual backend::HttpReply Reply(const backend::HttpRequest& request);

    struct Seen : backend::HttpRequest {
        double time;
    };
    std::vector<Seen>
        m_seen;  // but not those to the app store, for news and for promoted games, which are other parties
    std::optional<int> m_outage;  // the status that everything gets
    std::function<void(const std::string& path, std::string& body)> m_tamper;  // with the backend's answers
    std::unique_ptr<backend::Pipeline> m_pipeline;

private:
    struct Sending {
        double time;
        int peer;
        std::string bytes;
    };
    void Serve(int peer);

    Listener m_listener;
    std::vector<Sending> m_answers;  // some take their time
    std::map<std::string, std::deque<backend::HttpReply>> m_script;
};

}  // namespace torvex::game
