/*
 * Opens one web socket, turns its callbacks into reports to the message handler, and sends
 * messages as JSON. A connection runs one way: ConnectAsync creates the web socket, its opening
 * starts the ping countdown, and OnClose reports the end, marks the object closed and lets go of
 * the handler. CloseAsync and GiveUp end it from this side through the same OnClose, with
 * different codes. Update has to be called regularly, because the countdown to the next ping runs
 * on the seconds it is given.
 */
#include "game/clubs/game_socket.h"

#include "core/debug.h"

namespace torvex::game {

GameSocket::GameSocket(std::string (*makeUrl)(), std::shared_ptr<MessageHandler> handler)
    : m_makeUrl(makeUrl), m_handler(std::move(handler)) {
    // The handler holds a bare pointer back to this object. Detach clears it at the close or in
    // the destructor, so the handler may outlive the socket.
    m_handler->SetSocket(this);
}

GameSocket::~GameSocket() { Detach(); }

GameSocketState GameSocket::State() const {
    // This mark is looked at first: CloseAsync and GiveUp drop the web socket, and the state would
    // otherwise fall back to NOT_CONNECTED.
    if (m_isClosed) return GameSocketState::CLOSED;
    if (!m_webSocket) return GameSocketState::NOT_CONNECTED;
    return m_webSocket->GetState() == WebSocket::State::Open ? GameSocketState::CONNECTED
                                                             : GameSocketState::CONNECTING;
}

void GameSocket::ConnectAsync() {
    const std::string url = m_makeUrl();
    // The token sits in the query, so the log gets the part before the question mark.
    Debug::Log("Trying to connect to the socket at {0}", url.substr(0, url.find('?')));
    m_webSocket = std::make_unique<WebSocket>(
        url, WebSocket::Callbacks{
                 .onOpen =
                     [this] {
                         Debug::Log("[GameSocket]::OnOpen");
                         m_handler->OnOpen();
                         m_secondsUntilPing = kPingInterval;
                     },
                 .onMessage = [this](const std::string& text) { OnMessage(text); },
                 .onError =
                     [this](const std::string& error) {
                         // An error before the web socket is open counts as a failure to connect,
                         // a later one as a general error.
                         OnError(error, State() == GameSocketState::CONNECTING
                                            ? GameSocketErrorCode::ISSUE_CONNECTING_TO_SERVER
                                            : GameSocketErrorCode::GENERAL_ERROR);
                     },
                 .onClose = [this](const std::string& reason,
                                   int code) { OnClose(reason, static_cast<GameCloseStatusCode>(code)); }});
}

void GameSocket::CloseAsync() {
    // Before ConnectAsync or after the end there is nothing to report, so a second call doesn't
    // report a second close.
    if (!m_webSocket || m_isClosed) return;
    OnClose("Normal close", GameCloseStatusCode::Normal);
    m_webSocket.reset();
}

void GameSocket::GiveUp(const std::string& message) {
    if (!m_webSocket || m_isClosed) return;
    OnClose(message, GameCloseStatusCode::Abnormal);
    m_webSocket.reset();
}

void GameSocket::OnClose(const std::string& message, GameCloseStatusCode code) {
    if (code == GameCloseStatusCode::Normal || code == GameCloseStatusCode::NoStatus)
        Debug::Log("[GameSocket]::OnClose - Socket closed.");
    else
        Debug::LogError("[GameSocket]::OnClose - Socket reported close error: {0} Code = {1}", message, code);
    // The report has to come before Detach, which clears m_handler.
    m_handler->OnClose(message, code);
    m_isClosed = true;
    Detach();
}

// The handler still has the last reports to process.
void GameSocket::Detach() {
    if (m_handler) m_handler->SetSocket(nullptr);
    m_handler = nullptr;
    m_secondsUntilPing.reset();
}

// ---------------------------------------------------------------- messages

void GameSocket::OnMessage(const std::string& text) {
    Shared<MessagingContainer> message;
    try {
        message = ParseJson<MessagingContainer>(text);
        // The handler reads MessageId without a check of its own, so a message that lacks it must
        // stop here.
        if (!message || !message->MessageId || !message->MessageType)
            throw JsonError("MessageId or MessageType is missing");
    } catch (const JsonError& error) {
        return Debug::LogError("[GameSocket] got a message that can't be read and is left out: {0}",
                               error.what());
    }
    // The handler can call GiveUp from within, which clears m_handler; this copy keeps the handler
    // alive until the call returns.
    const std::shared_ptr<MessageHandler> handler = m_handler;  // it may end the connection
    if (handler) handler->OnMessageReceived(*message);
}

void GameSocket::SendAsync(const std::string& typeName, const MessagingContainer& message) {
    // The message isn't kept for later: it is dropped, and the handler is told.
    if (State() != GameSocketState::CONNECTED)
        return OnError("Trying to send while socket is not connected",
                       GameSocketErrorCode::INVALID_OPERATION);
    const std::string text = ToJson(message);
    Debug::Log("[GameSocket]::OnSendBegin - Message Type : {0} Sent packet: {1}", typeName, text);
    m_webSocket->Send(text, [typeName](bool isSent) {
        if (!isSent)
            Debug::LogError(
                "[GameSocket]::OnSendFailure - Message Type : {0} Socket reported error: Failed to send "
                "data.",
                typeName);
    });
}

void GameSocket::OnError(const std::string& message, GameSocketErrorCode code) const {
    Debug::LogError("[GameSocket]::OnError - Message = {0}", message);
    if (m_handler) m_handler->OnError(message, code);
}

// ---------------------------------------------------------------- is anybody there?

void GameSocket::Update(float seconds) {
    if (!m_secondsUntilPing) return;
    *m_secondsUntilPing -= seconds;
    // With steps of 2 seconds the countdown goes 5, 3, 1, -1, and the third step sends the ping.
    if (*m_secondsUntilPing <= 0) TestSocketIsAlive();
}

void GameSocket::TestSocketIsAlive() {
    // Without a countdown Update does nothing, so no second ping starts while this one is out.
    m_secondsUntilPing.reset();
    m_webSocket->Ping([this](std::optional<double> answer) {
        // After the end the handler is gone and a late answer changes nothing. Until then a
        // missing answer is reported but doesn't close the socket here, and the countdown starts
        // anew either way.
        if (!m_handler) return;
        if (!answer) m_handler->OnConnectionFail();
        m_secondsUntilPing = kPingInterval;
    });
}

}  // namespace torvex::game
