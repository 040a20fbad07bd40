// Ships lines of the log to a service: its token, one JSON object, a line feed. Logging never waits for a connection
// and never fails: without one the line is lost, and after three failures nobody tries again.
#pragma once

#include <mutex>
#include <thread>

#include "engine/net/tcp.h"
#include "platform/log/vantor_log.h"

namespace torvex::game {

class RemoteLogStrategy : public ILoggingProvider {
public:
    static constexpr int m_remoteLogTCPPort = 10000;
    static constexpr int m_logSendTimeout = 5000;  // milliseconds

    // Without a host or a token nothing is started.
    explicit RemoteLogStrategy(std::string host, int port = m_remoteLogTCPPort)
        : m_remoteLogTCPURL(std::move(host)), m_port(port) {}
    ~RemoteLogStrategy() override { RemoteLogStrategy::Shutdown(); }

    std::string GetProviderType() const override { return "RemoteLogStrategy"; }
    std::string GetAPIToken() const override { return m_apiKey; }
    void SetApiKey(const std::string& token) override { m_apiKey = token; }
    void Initialise() override;
    void SetAdditionalData(const std::string& platform, const std::string& appVersion,
                           const std::string& dataVersion, const std::string& userId,
                           const std::string& serverEnvironment) override;
    void Log(Severity severity, const std::string& section, const std::string& message,
             const Object* about) override;
    void LogException(const std::string& section, const std::exception& error) override;
    void Shutdown() override;

    bool IsOpen() const;
    int FailedConnectionTimes() const;

private:
    // A line that comes again within the window is counted instead of sent.
    struct LogSpamTracker {
        static constexpr int kLogSpamPreventionWindow = 10;  // seconds
        int32_t TimesLogged = 1;
        DateTime NextSend;

        void Reset() { *this = {1, Clock::UtcNow().AddSeconds(kLogSpamPreventionWindow)}; }
    };

    bool CheckConnection();
    void Connect(std::shared_ptr<TcpClient> client);
    void Send(const std::string& section, const char* type, const std::string& message,
              const std::optional<std::string>& stack);
    void Fail(const SocketError& error);

    const std::string m_remoteLogTCPURL;
    const int m_port;
    std::string m_apiKey;

    mutable std::mutex m_lock;            // over all below: lines come from any thread
    std::shared_ptr<TcpClient> m_client;  // while it connects or is open
    bool m_isOpen = false;
    std::thread m_connectionThread;
    int m_failedConnectionTimes = 0;
    TextMap<LogSpamTracker> m_spamTracker;
    OrderedMap<std::string, Value> m_cachedDefaultLogPayload;
};

}  // namespace torvex::game
