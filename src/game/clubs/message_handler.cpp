/*
 * Collects a socket's reports in two queues and works them off in Process, so that the OnSynced
 * methods and TryProcessMessage run when the owner calls it and not inside the socket's callbacks.
 * On their way into the queue, control messages are checked for gaps: each names the one before
 * it, and a gap holds back everything until the missing message arrives. Derived classes decide
 * what a message means and may replace the default reactions.
 */
#include "game/clubs/message_handler.h"

#include "core/debug.h"
#include "core/events/event_router.h"
#include "game/clubs/game_socket.h"

namespace torvex::game {

// ---------------------------------------------------------------- what the socket reports

void MessageHandler::OnOpen() {
    m_syncActionQueue.push_back([this] { OnSyncedOpen(); });
}

void MessageHandler::OnClose(const std::string& message, GameCloseStatusCode code) {
    m_syncActionQueue.push_back([=, this] { OnSyncedClose(message, code); });
}

void MessageHandler::OnError(const std::string& message, GameSocketErrorCode code) {
    m_syncActionQueue.push_back([=, this] { OnSyncedError(message, code); });
}

void MessageHandler::OnConnectionFail() {
    m_syncActionQueue.push_back([this] { OnSyncedConnectionFail(); });
}

void MessageHandler::Process() {
    // Messages go first, so those that came before a close are still used before OnSyncedClose
    // runs. Each entry is taken off its queue before it is handled, so handling it may add new
    // ones.
    while (!m_messageQueue.empty()) {
        const MessagingContainer message = m_messageQueue.front();
        m_messageQueue.pop_front();
        TryProcessMessage(message);
    }
    while (!m_syncActionQueue.empty()) {
        const auto action = std::move(m_syncActionQueue.front());
        m_syncActionQueue.pop_front();
        action();
    }
}

void MessageHandler::OnSyncedError(const std::string& message, GameSocketErrorCode code) {
    EventRouter::Route(
        SocketEventCode::Network_SocketRequestFailed,
        ToPayload(SocketRequestFailure{.message = message, .code = static_cast<int32_t>(code)}));
}

void MessageHandler::OnSyncedConnectionFail() {
    EventRouter::Route(SocketEventCode::Network_SocketConnectionFail);
}

// ---------------------------------------------------------------- the order of control messages

void MessageHandler::OnMessageReceived(const MessagingContainer& message) {
    // While one is missing, plain messages wait as well, which keeps the order of arrival.
    if (m_missingMessageId) return ProcessMissingMessage(message);

    if (message.IsControlMessage()) {
        // If 7 was the last and 9 arrives naming 8, then 8 is requested and 9 is held. Once 8 is
        // there, 9 fits and passes.
        if (HasMissedMessage(message)) {
            m_missingMessageId = message.LastControlMessageId;
            RequestMissingMessage(*m_missingMessageId);
            m_heldMessageQueue.push_back(message);
            return;
        }
        m_receivedLastControlMessageId = *message.MessageId;
    }
    m_messageQueue.push_back(message);
}

// The first one of a connection names none.
bool MessageHandler::HasMissedMessage(const MessagingContainer& message) const {
    return *message.LastControlMessageId != 0 &&
           *message.LastControlMessageId != m_receivedLastControlMessageId;
}

void MessageHandler::ProcessMissingMessage(const MessagingContainer& message) {
    constexpr size_t kMostHeld = 100;
    if (message.MessageId != m_missingMessageId) {
        m_heldMessageQueue.push_back(message);
        // The message that revealed the gap counts too, so the connection is given up when the
        // hundredth is held.
        if (m_heldMessageQueue.size() < kMostHeld) return;
        m_heldMessageQueue.clear();
        if (m_socket) m_socket->GiveUp("a message never came");
        return;
    }
    // This and the new last id must be set before the held messages go round again; otherwise
    // OnMessageReceived would send them straight back here.
    m_missingMessageId.reset();
    m_receivedLastControlMessageId = *message.MessageId;
    m_messageQueue.push_back(message);
    // The exchange empties the member before the loop, because a held message may reveal another
    // gap and be put into it again.
    for (const MessagingContainer& held : std::exchange(m_heldMessageQueue, {})) OnMessageReceived(held);
}

void MessageHandler::RequestMissingMessage(int64_t id) {
    Debug::Log("Requesting Missing Message -  Message ID {0}", id);
    const auto request = Make<ReplayMessage>();
    request->id = id;
    // The request carries -1 in place of a number from the sender's own count. After the end of
    // the connection there is no socket, and nothing is sent.
    if (m_socket) m_socket->SendMessage(SocketSendMessageType::ReplayMessage, -1, request);
}

}  // namespace torvex::game
