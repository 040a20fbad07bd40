// Every request of the game, and the server's clock.
#include "core/text.h"
#include "engine/app/main_thread.h"
#include "engine/uikit/screens/names.h"
#include "game/analytics/analytics.h"
#include "game/main/database_asset_manager.h"
#include "game/main/game.h"

namespace torvex::game {

bool Game::BeginRequest(OpenRequest& request) {
    if (!VantorBackend::Exists() || !VantorBackend::Get()->IsLoggedIn()) {
        Debug::LogError("Game:NetworkRequest - User is not currently logged in!");
        return false;
    }
    // Made for quiet requests too, because the handlers below write to it when the request ends,
    // whoever is watching.
    request.shown = Make<EndPointPayload>(request.endPoint);
    if (request.isQuiet) return true;
    EventRouter::Route(GameEventCode::Network_RequestStarted, request.endPoint);
    // The overlay shares this object with the request, so it can see IsOver and Failure once they
    // are set.
    EventRouter::Route(VantorUIEventCode::OpenOverlay,
                       List<Value>{OverlayNames::NetworkRequestOverlay, request.shown});
    return true;
}

// A developer asked for it. Like every answer, the failure comes in a later frame.
bool Game::FailsOnPurpose(const OpenRequest& request) {
    // The exchange reads and clears the flag in one step, so exactly one request fails for each
    // time it is set.
    if (!std::exchange(m_debugFailNextNetworkRequest, false)) return false;
    // The request is captured by value, as the caller's own may be gone when the posted function
    // runs.
    MainThread::Post([request] { HandleRequestFailure(request, 0, "Failed on purpose"); });
    return true;
}

void Game::HandleResponse(const OpenRequest& request, const VantorResponse* response,
                          std::string_view expected, const std::function<void()>& success) {
    if (!response) {
        Debug::LogError("Game:NetworkRequest - received a null success response, expected a {0}.", expected);
        // An answer that couldn't be read ends as a failure with status 0, so the caller still
        // hears of it and the request still ends.
        return HandleRequestFailure(request, 0, std::string(kUnreadableResponse));
    }
    // Comes before the caller's function, which then already finds the server's clock set and the
    // profile passed on.
    HandleBaseResponse(*response, request.endPoint);
    Guard(nullptr, "a request's success", success);
    // Set after the caller's function, so the request counts as running until its answer has been
    // dealt with.
    request.shown->IsOver = true;
    if (!request.isQuiet) EventRouter::Route(GameEventCode::Network_RequestSucceeded);
}

void Game::HandleBaseResponse(const VantorResponse& response, const std::string& endPoint) {
    const auto* base =
        dynamic_cast<const Vantor::ServerResponses::BaseResponse<TorvexRacingUserAppProfile>*>(&response);
    // Only the common part is skipped here. HandleResponse goes on and still calls the caller's
    // function.
    if (!base) {
        Debug::LogError("Game:NetworkRequest - {0} does NOT derive from Vantor.ServerResponses.BaseResponse.",
                        response.GetType().fullName);
        return;
    }
    // The clock is set before any event is routed, so listeners that ask for the time get that of
    // this answer.
    Get()->StoreLatestServerUtcDateTime(OrEmpty(base->serverTime));
    if (base->user) EventRouter::Route(GameEventCode::Network_ReceivedUserProfile, base->user);

    const auto* full = dynamic_cast<const BaseResponse*>(&response);
    // The fields below exist only in the game's own kind of answer; others end here with the clock
    // and the profile handled.
    if (!full) return;
    if (full->battlePassData)
        EventRouter::Route(BattlePassEventCode::Network_ReceivedBattlePassData, full->battlePassData);
    if (full->currentContentVersion)
        EventRouter::Route(GameEventCode::Network_ReceivedContentVersion,
                           List<Value>{full->currentContentVersion, endPoint});
}

void Game::HandleRequestFailure(const OpenRequest& request, int status, std::string message) {
    // Only this exact message with status 0 gets the end point added, since by itself it doesn't
    // tell which request was meant.
    if (status == 0 && message == kUnreadableResponse) message += " from " + request.endPoint;
    // Status 406 means that the game data is too old. It is noted before the caller's function
    // runs, so a reset started there already sees it.
    if (status == kUpdateRequiredErrorCode) {
        DatabaseAssetManager::m_dataUpdateRequired = true;
        Analytics::DatabaseAsset::SetTriggerLocation(request.endPoint);
    }
    if (request.failure) Guard(nullptr, "a request's failure", [&] { request.failure(status, message); });
    request.shown->IsOver = true;
    // The same list goes to the overlay's object and to the event, so both show one status and
    // message.
    request.shown->Failure = List<Value>{status, message};
    if (!request.isQuiet) EventRouter::Route(GameEventCode::Network_RequestFailed, request.shown->Failure);
}

void Game::AddNetworkRequestHeaders(std::map<std::string, std::string>& headers) {
    // LoginManager hooks this into the backend's header signal. The hash is read at each call, so
    // a data update shows in later requests.
    headers["vantor-hash-version"] = DatabaseAssetManager::GlobalHash();
}

// ---------------------------------------------------------------- the server's clock

void Game::StoreLatestServerUtcDateTime(const std::string& text) {
    // A missing time falls back to the device's clock and counts as received; a text that can't be
    // parsed returns below and leaves the earlier clock untouched.
    const std::optional<DateTime> time = text.empty() ? Clock::UtcNow() : DateTime::ParseIso(text);
    if (text.empty())
        Debug::LogError(
            "Game:StoreLatestServerUtcDateTime - received a null or empty server UTC date time string.");
    if (!time)
        return Debug::LogError("Game:StoreLatestServerUtcDateTime - {0} is no time; the clock runs on.",
                               Quote(text));
    // These two belong together: the server's time and the moment it came. Changing one alone
    // would shift the clock.
    m_latestServerUtcDateTime = *time;
    m_serverUtcDateTimeReceived = Clock::RealTime();
}

DateTime Game::ServerUtcDateTime() {
    return Exists() ? Get()->CalculateServerUtcDateTime() : Clock::UtcNow();
}

// If the server said 12:00:00 when RealTime was 50, a call at 80 gives 12:00:30. Until something
// is stored, the device's time is returned.
DateTime Game::CalculateServerUtcDateTime() const {
    if (!m_serverUtcDateTimeReceived) return Clock::UtcNow();
    return m_latestServerUtcDateTime.AddSeconds(Clock::RealTime() - *m_serverUtcDateTimeReceived);
}

Routine Game::DoTimeSync() {
    // One sync at a time. The flag must be cleared on every way out, or all later ones would be
    // turned away here.
    if (m_waitingForTimeSync) {
        Debug::LogWarning("Game.DoTimeSync is already in progress.");
        co_return;
    }
    m_waitingForTimeSync = true;
    co_await EndOfFrame();
    // The answer isn't read here, because HandleBaseResponse has stored its time before this
    // function is called.
    const auto onSuccess = [this](const Shared<TimeSyncResponse>&) { m_waitingForTimeSync = false; };
    const auto onFailure = [this](int, const std::string&) {
        m_waitingForTimeSync = false;
        Debug::LogError("Game:DoTimeSync - failed to synchronise server time.");
    };
    // False means that no request was sent and neither function will be called, so the flag is
    // cleared here.
    if (!NetworkRequest<TimeSyncResponse>("api/user/timesync", nullptr, onSuccess, onFailure, true))
        m_waitingForTimeSync = false;
}

}  // namespace torvex::game
