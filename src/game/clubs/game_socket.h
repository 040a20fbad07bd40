// One connection to the backend that stays open. It reports to its message handler and looks every five seconds
// whether the other side is still there. After it has closed, the next connection takes a new one.
#pragma once

#include "engine/app/clock.h"
#include "engine/net/websocket.h"
#include "game/clubs/message_handler.h"

namespace torvex::game {

ENUM(GameSocketEndpoint, int32_t, None = -1, Club)
ENUM(GameSocketState, int16_t, NOT_CONNECTED = -1, CONNECTING, CONNECTED, CLOSING, CLOSED)

class GameSocket {
public:
    static constexpr float kPingInterval = 5;  // seconds

    // The address carries the player's token, so it is made for each connection and never logged.
    GameSocket(std::string (*makeUrl)(), std::shared_ptr<MessageHandler> handler);
    ~GameSocket();

    GameSocketState State() const;
    void ConnectAsync();
    void CloseAsync();                        // reports the end at once
    void GiveUp(const std::string& message);  // as if the connection was lost: the next one begins anew
    // Messages are numbered by their sender. One that is sent while the socket isn't connected is an error.
    template <DescribedEnum E>
    void SendMessage(E type, int32_t id, const Shared<Record>& message) {
        SendAsync(NameOf(type), {id, std::nullopt, static_cast<int32_t>(type), message});
    }
    void Update(float seconds);

private:
    void SendAsync(const std::string& typeName, const MessagingContainer& message);
    void OnMessage(const std::string& text);
    void OnError(const std::string& message, GameSocketErrorCode code) const;
    void OnClose(const std::string& message, GameCloseStatusCode code);
    void TestSocketIsAlive();
    void Detach();

    std::string (*m_makeUrl)();
    std::shared_ptr<MessageHandler> m_handler;  // none after the end
    std::unique_ptr<WebSocket> m_webSocket;
    bool m_isClosed = false;
    std::optional<float> m_secondsUntilPing;  // none while a test runs, and without a connection
};

}  // namespace torvex::game
