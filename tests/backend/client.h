// A device that talks to a backend of its own, in a folder of its own, without a network.
#pragma once

#include <filesystem>

#include "backend/pipeline.h"
#include "core/crypto.h"
#include "engine/app/clock.h"
#include "engine/app/other_day.h"

namespace torvex::backend {

// Runs the backend's pipeline inside the test process and plays the device in front of it.
// Requests are built with the headers a device would send, handed to the pipeline, and the answer
// comes back as a return value. Logging in leaves its token in the client, where later requests
// pick it up. Each client has a random temporary folder that is deleted with it; a restart builds
// a new pipeline on the same folder, so what was stored there can be read again. Tests shift the
// pipeline's clock instead of waiting.
class Client {
public:
    Client() : Client(std::filesystem::temp_directory_path() / ("torvex-" + Guid::Random().ToString())) {}
    ~Client() { std::filesystem::remove_all(m_folder); }

    // The next responses come from a program that was started anew on the same folder.
    void Restart(bool isDeveloper = true) {
        // The old pipeline has to go first: plain assignment would build the new one while the old
        // one still existed on the same folder.
        Stop();
        m_pipeline = std::make_unique<Pipeline>(Pipeline::Setup{m_folder, tables, isDeveloper});
        m_pipeline->SetClock(OtherDay::SecondsAhead());
    }
    void Stop() { m_pipeline.reset(); }

    HttpRequest MakeRequest(const std::string& path, const std::string& body,
                            const Guid& nonce = Guid::Random()) const {
        // An empty body makes it a GET, so an endpoint without a payload needs no method of its
        // own.
        HttpRequest request{body.empty() ? "GET" : "POST", path, "", {}, body, "127.0.0.1"};
        if (!token.empty()) request.headers["authorization"] = "Bearer " + token;
        request.headers["vantor-nonce"] = nonce.ToString();
        request.headers["host"] = "backend";
        return request;
    }
    HttpReply Send(const HttpRequest& request) {
        HttpReply reply;
        // The callback writes to a local variable, so the answer must have come by the time Run
        // returns.
        m_pipeline->Run({{request, [&](HttpReply answer) { reply = std::move(answer); }}});
        return reply;
    }
    HttpReply Send(const std::string& path, const std::string& body, const Guid& nonce = Guid::Random()) {
        return Send(MakeRequest(path, body, nonce));
    }
    // Q is deduced from the endpoint alone, which lets callers write the request as a braced list.
    template <class Q, class T>
    HttpReply Send(const game::Endpoint<Q, T>& endpoint, const std::type_identity_t<Q>& request = {},
                   const Guid& nonce = Guid::Random()) {
        const game::EncodedRequest encoded = EncodeRequest(endpoint, &request);
        if (encoded.file) return Send(MakeForm(encoded, nonce));
        return Send(encoded.path, encoded.payload.Exists() ? ToJson(encoded.payload) : "", nonce);
    }
    HttpRequest MakeForm(const game::EncodedRequest& encoded, const Guid& nonce) const {
        std::string body;
        const auto add = [&](const std::string& name, const std::string& text) {
            body += "--part\r\nContent-Disposition: form-data; name=\"" + name + "\"\r\n\r\n" + text + "\r\n";
        };
        add("hash", Sha1Pairs(*encoded.file));
        for (const auto& [key, value] : encoded.payload) {
            // Form fields are plain text: a string goes in without quotes, a flag as True or
            // False, and the rest as JSON.
            const auto text = value.If<std::string>();
            const auto flag = value.If<bool>();
            add(std::string(key), text ? *text : flag ? (*flag ? "True" : "False") : ToJson(value));
        }
        add("file", *encoded.file);
        HttpRequest request = MakeRequest(encoded.path, body + "--part--\r\n", nonce);
        request.headers["content-type"] = "multipart/form-data; boundary=part";
        return request;
    }
    // The response; fails the test for any other status than 200.
    template <class Q, class T>
    Shared<T> Ask(const game::Endpoint<Q, T>& endpoint, const std::type_identity_t<Q>& request = {}) {
        const HttpReply reply = Send(endpoint, request);
        // A failed expectation doesn't end the test, so the body is parsed even then.
        EXPECT_EQ(reply.status, 200) << endpoint.path << ": " << reply.body;
        return game::ParseRecord(endpoint.response, reply.body).template As<T>();
    }
    // The same with plain values.
    JsonObject Ask(const std::string& path, const std::string& body) {
        const HttpReply reply = Send(path, body);
        EXPECT_EQ(reply.status, 200) << path << ": " << reply.body;
        return ParseAnyJson(reply.body).As<JsonObject>();
    }
    // The three steps of a login; the player's id.
    std::string LogIn(const std::string& device = "0123456789abcdef0123456789abcdef") {
        const HttpReply reply = TryLogIn(device);
        EXPECT_EQ(reply.status, 200) << reply.body;
        const JsonObject login = ParseAnyJson(reply.body).As<JsonObject>();
        token = login["accessToken"].As<std::string>();
        return login["user"].As<JsonObject>()["vantorId"].As<std::string>();
    }
    HttpReply TryLogIn(const std::string& device = "0123456789abcdef0123456789abcdef") {
        // The first step goes out without a token; each token then authorises the step after it.
        // The device is pasted into the JSON as it is, so it mustn't contain quotes or
        // backslashes.
        token.clear();
        token = Ask("reg/factory", R"({"appId":"a","appVersion":"1.0.00","deviceId":")" + device +
                                       "\"}")["registrationToken"]
                    .As<std::string>();
        token = Ask("api/game/register", R"({"locale":"EN"})")["loginToken"].As<std::string>();
        return Send("api/game/login_v2", R"({"locale":"EN"})");
    }

    Pipeline& Backend() { return *m_pipeline; }
    const std::string& Folder() const { return m_folder; }
    // Shifts add up, and a negative one goes back.
    void Later(double seconds) {
        m_later += seconds;
        m_pipeline->SetClock(OtherDay::SecondsAhead() + m_later);
    }
    // To Tuesday at noon in the next week, far from the end of any event; how many seconds later that is.
    double GoToTuesday() {
        constexpr int64_t kWeek = 7 * 86'400;
        const int64_t sinceMonday = Clock::UtcNow().Ticks() / Duration::kTicksPerSecond % kWeek;
        // On a Wednesday at 10:00, 208,800 seconds of the week have passed: 604,800 - 208,800 +
        // 129,600 = 525,600, which is 6 days and 2 hours and ends on Tuesday at 12:00.
        const auto seconds = static_cast<double>(kWeek - sinceMonday + 36 * 3600);
        Later(seconds);
        return seconds;
    }

    std::string token;
    std::string tables = TORVEX_SOURCE "/content/tables";  // from the next start on

private:
    explicit Client(const std::filesystem::path& folder) : m_folder(folder.string()) {
        // The folder has to exist before the pipeline starts in it.
        std::filesystem::create_directories(folder);
        Restart();
    }
    std::string m_folder;
    double m_later = 0;  // how far the server's clock is ahead of the tests' own
    std::unique_ptr<Pipeline> m_pipeline;
};

}  // namespace torvex::backend
