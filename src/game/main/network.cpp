// Every request of the game, and the server's clock.
#include "engine/uikit/screens/names.h"
#include "game/main/database_asset_manager.h"
#include "game/main/game.h"
#include "game/main/main.h"
#include "game/popups/splash_screen_data.h"

namespace torvex::game {

Shared<EndPointPayload> Game::BeginRequest(const std::string& endPoint, bool isQuiet) {
    if (!VantorBackend::Exists() || !VantorBackend::Get()->IsLoggedIn()) {
        Debug::LogError("Game:NetworkRequest - User is not currently logged in!");
        return nullptr;
    }
    const auto request = Make<EndPointPayload>(endPoint);
    if (isQuiet) return request;
    EventRouter::Route(GameEventCode::Network_RequestStarted, endPoint);
    EventRouter::Route(VantorUIEventCode::OpenOverlay,
                       List<Value>{OverlayNames::NetworkRequestOverlay, request});
    return request;
}

void Game::HandleBaseResponse(const VantorResponse& response, const std::string& endPoint) {
    const auto* base =
        dynamic_cast<const Vantor::ServerResponses::BaseResponse<TorvexRacingUserAppProfile>*>(&response);
    if (!base) {
        Debug::LogError("Game:NetworkRequest - {0} does NOT derive from Vantor.ServerResponses.BaseResponse.",
                        response.GetType().fullName);
        return;
    }
    Get()->StoreLatestServerUtcDateTime(OrEmpty(base->serverTime));
    if (base->user) EventRouter::Route(GameEventCode::Network_ReceivedUserProfile, base->user);

    const auto* full = dynamic_cast<const BaseResponse*>(&response);
    if (!full) return;
    if (full->battlePassData)
        EventRouter::Route(BattlePassEventCode::Network_ReceivedBattlePassData, full->battlePassData);
    if (full->currentContentVersion)
        EventRouter::Route(GameEventCode::Network_ReceivedContentVersion,
                           List<Value>{full->currentContentVersion, endPoint});
}

void Game::EndRequest(EndPointPayload& request, bool isQuiet) {
    request.IsOver = true;
    if (!isQuiet) EventRouter::Route(GameEventCode::Network_RequestSucceeded);
}

FailureCallback Game::OnFailure(const Shared<EndPointPayload>& request, FailureCallback failure,
                                bool isQuiet) {
    return [request, failure, isQuiet](int status, const std::string& message) {
        if (failure) failure(status, message);
        request->IsOver = true;
        request->Failure = List<Value>{status, message};
        if (!isQuiet) EventRouter::Route(GameEventCode::Network_RequestFailed, request->Failure);
    };
}

void Game::ResetAndSync() {
    using Data = SplashScreenData;
    const auto data =
        Make<Data>(Data::RevealType::FadeIn, Data::RevealImageType::NightTime, Main::HubScene());
    data->m_requestSync = true;
    EventRouter::Route(VantorUIEventCode::GoToScreen, List<Value>{ScreenNames::SplashScreen, data});
}

void Game::AddNetworkRequestHeaders(std::map<std::string, std::string>& headers) {
    headers["vantor-hash-version"] = DatabaseAssetManager::GlobalHash();
}

// ---------------------------------------------------------------- the server's clock

void Game::StoreLatestServerUtcDateTime(const std::string& text) {
    const auto time = DateTime::ParseIso(text);
    if (!time)
        Debug::LogError(
            "Game:StoreLatestServerUtcDateTime - received a null or empty server UTC date time string.");
    m_latestServerUtcDateTime = time.value_or(Clock::UtcNow());
    m_serverUtcDateTimeReceived = Clock::RealTime();
}

DateTime Game::ServerUtcDateTime() {
    const Ref<Game> game = Get();
    if (!game || !game->m_serverUtcDateTimeReceived) return Clock::UtcNow();
    return game->m_latestServerUtcDateTime.AddSeconds(Clock::RealTime() - *game->m_serverUtcDateTimeReceived);
}

Routine Game::DoTimeSync() {
    if (m_waitingForTimeSync) {
        Debug::LogWarning("Game.DoTimeSync is already in progress.");
        co_return;
    }
    m_waitingForTimeSync = true;
    co_await EndOfFrame();
    const auto onSuccess = [this](const Shared<TimeSyncResponse>&) { m_waitingForTimeSync = false; };
    const auto onFailure = [this](int, const std::string&) {
        m_waitingForTimeSync = false;
        Debug::LogError("Game:DoTimeSync - failed to synchronise server time.");
    };
    if (!NetworkRequest<TimeSyncResponse>("api/user/timesync", nullptr, onSuccess, onFailure, true))
        m_waitingForTimeSync = false;
}

}  // namespace torvex::game
