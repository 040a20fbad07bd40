/*
 * Sends log lines as JSON over one TCP connection, which a background thread opens. Log and
 * LogException both end in Send, which drops the line unless CheckConnection finds the connection
 * open. A null m_client means that no attempt is running, and the next call may start one. Failed
 * connects and failed writes both go through Fail, which counts them and clears the client. The
 * connection state is shared between the threads under m_lock.
 */
#include "platform/log/remote_log.h"

#include <cstdio>

#include "core/json.h"

namespace torvex::game {

void RemoteLogStrategy::Initialise() {
    const std::lock_guard lock(m_lock);
    // Only starts the connecting, so that the first lines have a better chance to find it open.
    CheckConnection();
}

void RemoteLogStrategy::SetAdditionalData(const std::string& platform, const std::string& appVersion,
                                          const std::string&, const std::string& userId,
                                          const std::string& serverEnvironment) {
    // Replaces the whole set of common fields; the data version isn't one of them.
    const std::lock_guard lock(m_lock);
    m_cachedDefaultLogPayload = {
        {"uid", userId}, {"appVersion", appVersion}, {"platform", platform}, {"env", serverEnvironment}};
}

void RemoteLogStrategy::Log(Severity severity, const std::string& section, const std::string& message,
                            const Object*) {
    // Indexed by the severity's number, so the order must follow that of Severity.
    static constexpr const char* kTypes[] = {"Debug", "Warning", "Error"};
    Send(section, kTypes[static_cast<int>(severity)], message, std::nullopt);
}

void RemoteLogStrategy::LogException(const std::string& section, const std::exception& error) {
    Send(section, "Exception", error.what(), Callstack::MungeExceptionString(error, ""));
}

void RemoteLogStrategy::Send(const std::string& section, const char* type, const std::string& message,
                             const std::optional<std::string>& stack) {
    const std::lock_guard lock(m_lock);
    if (!CheckConnection()) return;
    // Lines are the same when section, type and message all agree.
    LogSpamTracker& repeats = m_spamTracker[section + '\n' + type + '\n' + message];
    if (repeats.NextSend > Clock::UtcNow()) {
        ++repeats.TimesLogged;
        return;
    }

    const JsonObject pairs(m_cachedDefaultLogPayload);
    pairs.Set("section", section);
    pairs.Set("type", type);
    pairs.Set("log", message);
    // The count includes this line: after a line is sent, two repeats within the ten seconds raise
    // TimesLogged from 1 to 3, and the next one after the window goes out with "num" 3. Reset must
    // come after this, as it puts the count back to 1.
    pairs.Set("num", std::to_string(repeats.TimesLogged));
    if (stack) pairs.Set("stack", *stack);
    repeats.Reset();
    try {
        m_client->Write(m_apiKey + ToJson(Value(pairs)) + "\n");
    } catch (const SocketError& error) {  // whoever logs can't do anything about it
        Fail(error);
    }
}

bool RemoteLogStrategy::CheckConnection() {
    // A client that is still connecting gives false here, so no second attempt starts beside it.
    if (m_client) return m_isOpen;
    // The count is never set back, so failures before and after a working connection add up.
    if (m_failedConnectionTimes > 2 || m_remoteLogTCPURL.empty() || m_apiKey.empty()) return false;
    if (m_connectionThread.joinable()) m_connectionThread.join();  // it is past its last use of the lock
    m_client = std::make_shared<TcpClient>(m_logSendTimeout);
    m_connectionThread = std::thread(&RemoteLogStrategy::Connect, this, m_client);
    return false;
}

// On its own thread. After a shutdown the client is nobody's any more.
void RemoteLogStrategy::Connect(std::shared_ptr<TcpClient> client) {
    try {
        // Runs without the lock, so that threads that log don't wait for the network. The thread's
        // own shared pointer keeps the client alive even if Shutdown lets go of it meanwhile.
        client->Connect(m_remoteLogTCPURL, m_port);
        const std::lock_guard lock(m_lock);
        // After a Shutdown the two differ, and a late result neither opens the connection nor
        // counts as a failure.
        if (client == m_client) m_isOpen = true;
    } catch (const SocketError& error) {  // counted; the next line tries again
        const std::lock_guard lock(m_lock);
        if (client == m_client) Fail(error);
    }
}

// Not through the log, which would come back here.
void RemoteLogStrategy::Fail(const SocketError& error) {
    if (Debug::isDebugBuild)
        std::printf("RemoteLogStrategy :: SocketException\nErrorcode: %d\nErrorMsg: %s\n", error.code,
                    error.what());
    ++m_failedConnectionTimes;
    m_client.reset();
    m_isOpen = false;
}

void RemoteLogStrategy::Shutdown() {
    std::unique_lock lock(m_lock);
    if (m_client) m_client->Abort();
    m_client.reset();
    m_isOpen = false;
    // Moved out under the lock, so that just one caller can join it; a second Shutdown finds
    // nothing to join.
    std::thread connecting = std::move(m_connectionThread);
    // Connect takes the lock to report its result; joining while holding it would leave both
    // waiting for ever.
    lock.unlock();
    if (connecting.joinable()) connecting.join();
}

bool RemoteLogStrategy::IsOpen() const {
    const std::lock_guard lock(m_lock);
    return m_isOpen;
}

int RemoteLogStrategy::FailedConnectionTimes() const {
    const std::lock_guard lock(m_lock);
    return m_failedConnectionTimes;
}

}  // namespace torvex::game
