/*
 * Creates the club socket, keeps it under its endpoint and gives it its time each frame. The
 * caller of GetSocket shares the socket with the map and has to connect it. An entry stays after
 * its socket has closed, so RemoveSocket must come before GetSocket can hand out the next one.
 */
#include "game/clubs/game_socket_manager.h"

#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "platform/backend/rest_api.h"

namespace torvex::game {
namespace {

// Everything but letters, digits and -_.~ travels as %XX.
std::string EscapeUrl(std::string_view text) {
    std::string escaped;
    for (const char c : text) {
        // The casts keep bytes above 127 from turning negative, which isalnum doesn't allow and
        // which would not print as two hex digits. A space becomes %20.
        if (std::isalnum(static_cast<unsigned char>(c)) ||
            std::string_view("-_.~").find(c) != std::string_view::npos)
            escaped += c;
        else
            escaped += Format("%{0:X2}", static_cast<int>(static_cast<unsigned char>(c)));
    }
    return escaped;
}

// The backend's own address: http becomes ws, https becomes wss.
std::string ClubUrl() {
    // Dropping the first four letters leaves "s:" or ":" at the front, to which "ws" is added. The
    // host must therefore start with http, and it must end with a slash, as "club" follows
    // directly.
    return Format("ws{0}club?Authorization={1}&Vantor-App-Version={2}&Vantor-Data-Version={3}",
                  LoginManager::Host().substr(4), EscapeUrl("Bearer " + VantorBackend::Get()->UserToken()),
                  EscapeUrl(VantorBackend_RESTAPI_Helpers::GetSafeAppVersion()),
                  LoginManager::Get()->DataVersion());
}

}  // namespace

DESCRIBE(TXGameSocketManager, Component) {}

Ref<TXGameSocketManager> GameManagers::SocketManager() { return Game::Get()->Find<TXGameSocketManager>(); }

std::shared_ptr<GameSocket> TXGameSocketManager::GetSocket(GameSocketEndpoint endpoint,
                                                           std::shared_ptr<MessageHandler> handler) {
    if (m_activeSockets.contains(endpoint)) {
        Debug::LogError("GameSocketManager: This socket endpoint is already being used!");
        return nullptr;
    }
    // ClubUrl is the one address maker here; another endpoint needs its own before it can pass.
    if (endpoint != GameSocketEndpoint::Club) return nullptr;
    return m_activeSockets[endpoint] = std::make_shared<GameSocket>(&ClubUrl, std::move(handler));
}

void TXGameSocketManager::OnUpdate() {
    for (const auto& [endpoint, socket] : m_activeSockets) socket->Update(Clock::UnscaledStep());
}

void TXGameSocketManager::OnDestroy() {
    for (const auto& [endpoint, socket] : m_activeSockets) socket->CloseAsync();
}

}  // namespace torvex::game
