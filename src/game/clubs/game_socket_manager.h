// The lasting connections of the game, one for each endpoint.
#pragma once

#include "engine/engine.h"
#include "game/clubs/game_socket.h"

namespace torvex::game {

class TXGameSocketManager : public Component {
    REGISTERED(TXGameSocketManager)
public:
    // A new socket, not connected yet. None while the endpoint has one.
    std::shared_ptr<GameSocket> GetSocket(GameSocketEndpoint endpoint,
                                          std::shared_ptr<MessageHandler> handler);
    void RemoveSocket(GameSocketEndpoint endpoint) {
        m_activeSockets.erase(endpoint);
    }  // its owner closes it

    void OnUpdate() override;
    void OnDestroy() override;

private:
    std::map<GameSocketEndpoint, std::shared_ptr<GameSocket>> m_activeSockets;
};

}  // namespace torvex::game
