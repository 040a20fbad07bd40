// Every request of the game.
#include "engine/app/main_thread.h"
#include "engine/uikit/screens/names.h"
#include "engine/uikit/screens/screen_manager.h"
#include "game/base/analytics.h"
#include "game/base/database_asset_manager.h"
#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "game/base/request.h"

namespace torvex::game {

namespace {

struct OpenRequest {
    std::string endPoint;
    TypeGetter responseType;
    std::function<void(const Shared<Record>&)> success;
    FailureCallback failure;
    bool isQuiet;
    Shared<EndPointPayload> shown = Make<EndPointPayload>(endPoint);  // what the overlay knows of it
};

void HandleRequestFailure(const OpenRequest& request, int status, std::string message) {
    if (status == 0 && message == kUnreadableResponse) message += " from " + request.endPoint;
    if (status == Game::kUpdateRequiredErrorCode) {
        DatabaseAssetManager::m_dataUpdateRequired = true;
        Analytics::DatabaseAsset::SetTriggerLocation(request.endPoint);
    }
    if (request.failure) Guard(nullptr, "a request's failure", [&] { request.failure(status, message); });
    request.shown->IsOver = true;
    request.shown->Failure = List<Value>{status, message};
    if (!request.isQuiet) EventRouter::Route(GameEventCode::Network_RequestFailed, request.shown->Failure);
}

void HandleBaseResponse(const VantorResponse& response, const std::string& endPoint) {
    const auto* base =
        dynamic_cast<const Vantor::ServerResponses::BaseResponse<TorvexRacingUserAppProfile>*>(&response);
    if (!base) {
        Debug::LogError("Game:NetworkRequest - {0} does NOT derive from Vantor.ServerResponses.BaseResponse.",
                        response.GetType().fullName);
        return;
    }
    Game::Get()->StoreLatestServerUtcDateTime(OrEmpty(base->serverTime));
    if (base->user) EventRouter::Route(GameEventCode::Network_ReceivedUserProfile, base->user);

    const auto* full = dynamic_cast<const BaseResponse*>(&response);
    if (!full) return;
    if (full->battlePassData)
        EventRouter::Route(BattlePassEventCode::Network_ReceivedBattlePassData, full->battlePassData);
    if (full->currentContentVersion)
        EventRouter::Route(GameEventCode::Network_ReceivedContentVersion,
                           List<Value>{full->currentContentVersion, endPoint});
}

void HandleResponse(const OpenRequest& request, const Shared<Record>& response) {
    if (!response) {
        Debug::LogError("Game:NetworkRequest - received a null success response, expected a {0}.",
                        request.responseType().fullName);
        return HandleRequestFailure(request, 0, std::string(kUnreadableResponse));
    }
    HandleBaseResponse(*response.As<VantorResponse>(), request.endPoint);
    if (request.success) Guard(nullptr, "a request's success", [&] { request.success(response); });
    request.shown->IsOver = true;
    if (!request.isQuiet) EventRouter::Route(GameEventCode::Network_RequestSucceeded);
}

}  // namespace

bool Game::NetworkRequest(const EncodedRequest& encoded, TypeGetter responseType,
                          std::function<void(const Shared<Record>&)> success, FailureCallback failure,
                          bool isQuietRequest) {
    if (!LoginManager::IsLoggedIn()) {
        Debug::LogError("Game:NetworkRequest - User is not currently logged in!");
        return false;
    }
    const OpenRequest request{encoded.path, responseType, std::move(success), std::move(failure),
                              isQuietRequest};
    if (!isQuietRequest) {
        EventRouter::Route(GameEventCode::Network_RequestStarted, request.endPoint);
        const Ref<VantorScreenManager> screens = Get()->FindInChildren<VantorScreenManager>();
        if (!screens || !screens->IsOverlayOpen(OverlayNames::NetworkRequestOverlay))
            EventRouter::Route(VantorUIEventCode::OpenOverlay,
                               List<Value>{OverlayNames::NetworkRequestOverlay, request.shown});
    }

    const RecordReader read = [request](const std::string& bytes) -> std::function<void()> {
        return [request, response = ParseRecord(request.responseType, bytes)] {
            HandleResponse(request, response);
        };
    };
    const FailureCallback fail = [request](int status, const std::string& message) {
        HandleRequestFailure(request, status, message);
    };
    IBackend& client = VantorBackend::Get()->Client();
    if (std::exchange(m_debugFailNextNetworkRequest, false))
        MainThread::Post([fail] { fail(0, "Failed on purpose"); });  // in a later frame, like every response
    else if (encoded.file)
        client.Execute(encoded.path, encoded.payload, *encoded.file, read, fail);
    else
        client.Execute(encoded.path, encoded.payload, read, fail);
    return true;
}

void Game::AddNetworkRequestHeaders(std::map<std::string, std::string>& headers) {
    headers["vantor-hash-version"] = DatabaseAssetManager::GlobalHash();
    // Simulated time outruns the backend's clock. A backend in developer mode catches up with this.
    if (Clock::IsHeadless() && Exists() && Get()->HasServerTime())
        headers["vantor-simulated-time"] = ServerUtcDateTime().ToIso();
}

}  // namespace torvex::game
