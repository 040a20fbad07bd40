// Takes what a socket reports, puts control messages into their order, and hands all of it on once a frame. One
// handler serves one connection.
#pragma once

#include <deque>

#include "core/events/event_codes.h"
#include "core/events/event_payload.h"
#include "game/data/api/club_socket.h"

namespace torvex::game {

class GameSocket;

// How a connection ended.
ENUM(GameCloseStatusCode, uint16_t, Normal = 1000, Away, ProtocolError, UnsupportedData, Undefined, NoStatus,
     Abnormal, InvalidData, PolicyViolation, TooBig, MandatoryExtension, ServerError,
     TlsHandshakeFailure = 1015)
ENUM(GameSocketErrorCode, int32_t, GENERAL_ERROR = 1, ISSUE_CONNECTING_TO_SERVER, UNRECOGNISED_OPCODE,
     PING_TIMEOUT, INVALID_OPERATION)

// The payload of Network_SocketRequestFailed.
struct SocketRequestFailure {
    Value socket;  // none: nobody needs it
    std::string message;
    int32_t code = 0;  // a GameSocketErrorCode
    static constexpr std::tuple kItems{&SocketRequestFailure::socket, &SocketRequestFailure::message,
                                       &SocketRequestFailure::code};
};

class MessageHandler {
public:
    virtual ~MessageHandler() = default;

    // ---- for the socket
    void SetSocket(GameSocket* socket) { m_socket = socket; }  // none once it is gone
    void OnOpen();
    void OnClose(const std::string& message, GameCloseStatusCode code);
    void OnError(const std::string& message, GameSocketErrorCode code);
    void OnConnectionFail();  // the other side doesn't answer
    // A control message that names another one than the last is held back, with all that follow it, until the missing
    // one has been sent again.
    void OnMessageReceived(const MessagingContainer& message);

    // Once a frame: first the messages, then the rest.
    void Process();

protected:
    virtual void OnSyncedOpen() {}
    virtual void OnSyncedClose(const std::string& /*message*/, GameCloseStatusCode /*code*/) {}
    virtual void OnSyncedError(const std::string& message, GameSocketErrorCode code);
    virtual void OnSyncedConnectionFail();
    virtual bool TryProcessMessage(
        const MessagingContainer& message) = 0;  // false for one that can't be used
    virtual void RequestMissingMessage(int64_t id);

private:
    bool HasMissedMessage(const MessagingContainer& message) const;
    void ProcessMissingMessage(const MessagingContainer& message);

    GameSocket* m_socket = nullptr;
    std::deque<MessagingContainer> m_messageQueue;
    std::deque<std::function<void()>> m_syncActionQueue;

    int64_t m_receivedLastControlMessageId = 0;
    std::optional<int64_t> m_missingMessageId;  // all others wait for it
    std::vector<MessagingContainer> m_heldMessageQueue;
};

}  // namespace torvex::game
