/*
 * Keeps the player's club connected to its socket and subscribed to channels. Opening starts a
 * routine that tries several times with growing waits; closing clears everything tied to the old
 * socket and, if the loss was unwanted, opens again. Channel changes run in routines of their own,
 * which wait for the connection to be synced and repeat their request until events confirm it. The
 * channel lists therefore follow the socket's events, not the sending of a request.
 */
#include "game/clubs/club_socket_connection.h"

#include "game/clubs/club_manager.h"
#include "game/clubs/club_message_handler.h"
#include "game/clubs/game_socket_manager.h"

namespace torvex::game {

DESCRIBE(ClubSocketConnection, EventSubscriber) {}

void ClubSocketConnection::Subscribe() {
    using enum ClubEventCode;
    SubscribeTo(Network_ClubSocketOpen, [this] { m_connectionLostRetry = false; });
    SubscribeTo(Network_ClubSocketChannelJoined, [this](const Value& payload) {
        for (const ClubSocketChannel channel : payload.If<List<ClubSocketChannel>>().value_or(nullptr)) {
            // A channel reported twice is still listed once. It leaves the joining list in either
            // case, so that JoinChannel no longer takes it for pending.
            if (!IsChannelActive(channel)) m_activeChannels.push_back(channel);
            std::erase(m_joiningChannels, channel);
        }
    });
    SubscribeTo(Network_ClubSocketChannelLeft, [this](const Value& payload) {
        for (const ClubSocketChannel channel : payload.If<List<ClubSocketChannel>>().value_or(nullptr))
            std::erase(m_activeChannels, channel);
    });
    SubscribeTo(Network_ClubSocketClosed, &ClubSocketConnection::OnSocketClosed);
    SubscribeTo(Network_ClubSocketConnectionFail, &ClubSocketConnection::OnConnectionFail);
}

// The handler may be replaced while it works.
void ClubSocketConnection::OnUpdate() {
    // The local copy keeps the handler alive until Process returns, even if the member is given a
    // new one meanwhile.
    if (const auto handler = m_messageHandler) handler->Process();
}

bool ClubSocketConnection::HasState(std::initializer_list<GameSocketState> states) const {
    // Without a socket the answer is false for whatever states are asked about.
    return m_clubGameSocket && std::ranges::count(states, m_clubGameSocket->State()) > 0;
}

// ---------------------------------------------------------------- connecting

void ClubSocketConnection::OpenSocketConnection() {
    if (!Game::ClubManager()->UserClub())
        return Debug::LogError("[ClubManager:OpenSocketConnection]: User does not belong to any club!");
    // Sets the flag and reads its old value in one step, so a second call while the routine runs
    // doesn't start another. ConnectRoutine clears it when it ends.
    if (std::exchange(m_attemptingConnection, true)) return;
    Start(ConnectRoutine());
}

Routine ClubSocketConnection::ConnectRoutine() {
    const Clock::Hold hold;
    double secondsToWait = kTimeBetweenConnectionTries;
    // Membership is checked before every attempt, so leaving the club during a wait ends the
    // retries.
    for (int attempt = 1; attempt <= kMaxWebSocketConnectTries && Game::ClubManager()->IsUserInClub();
         ++attempt) {
        CreateAndConnectSocket();
        co_await Until([this] { return !SocketConnecting(); });
        if (SocketConnected()) break;

        Debug::Log("Socket connection attempt #{0}  failed. Trying again in {1}secs...", attempt,
                   secondsToWait);
        // The closing may be reported while this routine waits. OnSocketClosed then drops the
        // socket but starts no second routine, since m_attemptingConnection is still set; the next
        // attempt creates a new socket.
        CloseSocketConnection();
        co_await RealSeconds(secondsToWait);
        // The wait doubles after each failure: a first wait of 2 seconds would be followed by 4
        // and 8.
        secondsToWait *= 2;
    }
    if (!SocketConnected()) {
        EventRouter::Route(ClubEventCode::Network_ClubSocketFailedToConnect,
                           List<Value>{"Failed to connect to clubs...", 404});
        Debug::Log("Socket connection attempt failed {0} times. Giving up.", kMaxWebSocketConnectTries);
    }
    m_attemptingConnection = false;
}

void ClubSocketConnection::CreateAndConnectSocket() {
    // Handler and socket are made as a pair. A socket left from an earlier attempt is used again
    // together with its handler.
    if (!m_clubGameSocket) {
        m_messageHandler = std::make_shared<ClubMessageHandler>();
        m_clubGameSocket = Game::SocketManager()->GetSocket(GameSocketEndpoint::Club, m_messageHandler);
    }
    if (!m_clubGameSocket) return;
    if (SocketConnected() || SocketConnecting())
        return Debug::LogError("[ClubManager:OpenSocketConnection]: GameSocket already {0}",
                               m_clubGameSocket->State());
    EventRouter::Route(ClubEventCode::Network_ClubSocketAttemptingConnection);
    m_clubGameSocket->ConnectAsync();
}

void ClubSocketConnection::CloseSocketConnection() {
    if (m_clubGameSocket) m_clubGameSocket->CloseAsync();
}

void ClubSocketConnection::OnConnectionFail() {
    // Only the loss of a working connection is handled here; a failure while still connecting is
    // left to the retries of ConnectRoutine.
    if (!SocketConnected()) return;
    // Must be set before closing: the close may be reported as Normal, and this flag is what makes
    // OnSocketClosed treat it as a loss and reconnect.
    m_connectionLostRetry = true;
    CloseSocketConnection();
    Debug::Log("WebSocket Connection Lost - Closing socket connection.");
}

void ClubSocketConnection::OnSocketClosed(const Value& payload) {
    const auto details = payload.If<List<Value>>();
    // The code is the second of exactly two values. With any other payload it stays empty, which
    // doesn't equal Normal, so the closing counts as unwanted.
    const auto code =
        details && details->Count() == 2 ? (*details)[1].If<GameCloseStatusCode>() : std::nullopt;

    // Joined and pending channels belong to the socket that closed, so they are forgotten along
    // with it and have to be joined again on the next one.
    Game::SocketManager()->RemoveSocket(GameSocketEndpoint::Club);
    m_clubGameSocket = nullptr;
    m_activeChannels.clear();
    m_joiningChannels.clear();
    m_isSynced = false;

    const bool wasWanted = code == GameCloseStatusCode::Normal && !m_connectionLostRetry;
    // An attempt already running carries on by itself, and a player without a club needs no
    // socket, so neither case opens one here.
    if (wasWanted || !AutoReconnect || m_attemptingConnection || !Game::ClubManager()->IsUserInClub()) return;
    m_connectionLostRetry = false;
    OpenSocketConnection();
}

// ---------------------------------------------------------------- channels

void ClubSocketConnection::JoinChannel(const Channels& channels) {
    Channels wanted;
    for (const ClubSocketChannel channel : channels) {
        if (IsJoiningChannel(channel)) {
            Debug::LogError("Already joining the channel: {0}", static_cast<int>(channel));
        } else if (IsChannelActive(channel)) {
            Debug::LogError("Already joined the channel: {0}", static_cast<int>(channel));
        } else {
            wanted.push_back(channel);
            // Marked before the routine starts, so another call for the same channel is refused
            // while this one is pending, and a channel named twice in one call is requested once.
            m_joiningChannels.push_back(channel);
        }
    }
    if (!wanted.empty()) Start(ChangeChannels(std::move(wanted), true));
}

void ClubSocketConnection::LeaveChannel(const Channels& channels) {
    Channels wanted;
    for (const ClubSocketChannel channel : channels) {
        // Leaving doesn't change the active list yet; that happens when
        // Network_ClubSocketChannelLeft arrives.
        if (IsChannelActive(channel))
            wanted.push_back(channel);
        else
            Debug::LogError("Not joined this channel yet: {0}", static_cast<int>(channel));
    }
    if (!wanted.empty()) Start(ChangeChannels(std::move(wanted), false));
}

// Joining and leaving wait for each other.
Routine ClubSocketConnection::ChangeChannels(Channels channels, bool isJoining) {
    const Clock::Hold hold;
    // References to the two flags let one routine serve both directions: it raises its own flag
    // and waits for the other to drop.
    bool& isWorking = isJoining ? m_attemptingToJoinChannels : m_attemptingToLeaveChannels;
    const bool& isOtherWorking = isJoining ? m_attemptingToLeaveChannels : m_attemptingToJoinChannels;
    co_await Until([&] { return !isOtherWorking; });
    isWorking = true;

    const double syncLimit = Clock::RealTime() + kWaitForSyncTimeout;
    // Ends on sync or at the time limit. If the limit came first, the loop below doesn't run and
    // the routine only clears its flag.
    co_await Until([=, this] { return m_isSynced || Clock::RealTime() >= syncLimit; });
    const auto removeDone = [&] {
        // Drops the channels that have reached the wanted state: active ones when joining,
        // inactive ones when leaving. If two are requested and one is confirmed, only the other is
        // sent again.
        std::erase_if(channels,
                      [&](ClubSocketChannel channel) { return IsChannelActive(channel) == isJoining; });
        return channels.empty();
    };
    for (int attempt = 1; m_isSynced && SocketConnected() && attempt <= kMaxChannelTries; ++attempt) {
        SendChannelRequest(channels, isJoining);
        const double limit = Clock::RealTime() + kMaxChannelTimeBetweenTries;
        // The condition does work of its own: each check trims the list, so waiting ends as soon
        // as the last channel is confirmed.
        co_await Until([&] { return removeDone() || Clock::RealTime() >= limit; });
        // Leaves before the log after the last attempt, since no further try follows.
        if (channels.empty() || attempt == kMaxChannelTries) break;
        for (const ClubSocketChannel channel : channels)
            Debug::Log("{0} channel {1} attempt not successful, trying again", isJoining ? "Join" : "Leave",
                       static_cast<int>(channel));
    }
    isWorking = false;
}

void ClubSocketConnection::SendChannelRequest(const Channels& channels, bool isJoining) {
    const auto numbers = List<int32_t>::New();
    for (const ClubSocketChannel channel : channels) numbers.Add(static_cast<int32_t>(channel));
    if (isJoining) {
        const auto message = Make<ChannelSubscribeMessage>();
        message->channelId = numbers;
        // One text for each channel, so args is as long as channelId: three channels give three
        // empty texts.
        message->args = List<std::string>(std::vector<std::string>(channels.size()));
        // Both kinds of message draw from the same counter, so a leave sent after a join has the
        // next higher number.
        m_clubGameSocket->SendMessage(ClubSendMessageType::ChannelSubscribe, m_sentMessageId++, message);
    } else {
        const auto message = Make<ChannelUnsubscribeMessage>();
        message->channelId = numbers;
        m_clubGameSocket->SendMessage(ClubSendMessageType::ChannelUnsubscribe, m_sentMessageId++, message);
    }
}

}  // namespace torvex::game
