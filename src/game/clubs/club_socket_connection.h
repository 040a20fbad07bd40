// The socket that keeps the player's club fresh while he is in one. The backend tells members' statuses and points only
// to those who have joined their channel.
#pragma once

#include "engine/engine.h"
#include "game/clubs/game_socket.h"

namespace torvex::game {

// Routes these of ClubEventCode:
//   Network_ClubSocketAttemptingConnection  nothing
//   Network_ClubSocketOpen                  nothing
//   Network_ClubSocketFailedToConnect       List<Value>{"Failed to connect to clubs...", 404}, after four attempts
//   Network_ClubSocketClosed                List<Value>{reason, GameCloseStatusCode}
//   Network_ClubSocketChannelJoined, Network_ClubSocketChannelLeft  List<ClubSocketChannel>
class ClubSocketConnection : public EventSubscriber {
    REGISTERED(ClubSocketConnection)
public:
    static constexpr int kMaxWebSocketConnectTries = 4;
    static constexpr double kTimeBetweenConnectionTries = 3;  // seconds; twice as long after each try
    static constexpr int kMaxChannelTries = 3;
    static constexpr double kMaxChannelTimeBetweenTries = 3;
    static constexpr double kWaitForSyncTimeout = 10;

    using Channels = std::vector<ClubSocketChannel>;

    void OpenSocketConnection();
    void CloseSocketConnection();
    bool SocketConnected() const { return HasState({GameSocketState::CONNECTED}); }
    bool SocketConnecting() const { return HasState({GameSocketState::CONNECTING}); }
    bool SocketClosing() const { return HasState({GameSocketState::CLOSING, GameSocketState::CLOSED}); }
    bool SocketClosed() const { return !m_clubGameSocket || SocketClosing(); }
    bool ReadyToConnect() const { return !SocketConnected() && !SocketConnecting() && !SocketClosing(); }

    // Whether a connection that broke is made anew. The club screen wants it while it is shown.
    bool AutoReconnect = false;

    // The whole club has arrived over this connection.
    bool IsSynced() const { return m_isSynced; }
    void SetSynced() { m_isSynced = true; }

    void JoinChannel(const Channels& channels);
    void LeaveChannel(const Channels& channels);
    bool IsJoiningChannel(ClubSocketChannel channel) const { return Contains(m_joiningChannels, channel); }
    bool IsChannelActive(ClubSocketChannel channel) const { return Contains(m_activeChannels, channel); }
    const Channels& ActiveChannels() const { return m_activeChannels; }

    void OnUpdate() override;

protected:
    void Subscribe() override;

private:
    static bool Contains(const Channels& channels, ClubSocketChannel channel) {
        return std::ranges::count(channels, channel) > 0;
    }
    bool HasState(std::initializer_list<GameSocketState> states) const;
    Routine ConnectRoutine();
    void CreateAndConnectSocket();
    void OnSocketClosed(const Value& payload);
    void OnConnectionFail();
    Routine ChangeChannels(Channels channels, bool isJoining);
    void SendChannelRequest(const Channels& channels, bool isJoining);

    std::shared_ptr<GameSocket> m_clubGameSocket;      // none while no connection is open or tried
    std::shared_ptr<MessageHandler> m_messageHandler;  // of the latest socket
    int32_t m_sentMessageId = 0;                       // of the next message; goes on across connections
    bool m_attemptingConnection = false;
    bool m_connectionLostRetry = false;  // closed because nobody answered
    bool m_isSynced = false;
    Channels m_activeChannels, m_joiningChannels;
    bool m_attemptingToJoinChannels = false, m_attemptingToLeaveChannels = false;
};

}  // namespace torvex::game
