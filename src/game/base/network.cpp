// Every request of the game.
#include "core/events/game_event_codes.h"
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

// One request's state, shared by the closures that NetworkRequest hands to the client. It is built
// from arguments in the order of the members, so moving a member means changing that call too.
// isOver makes sure that a request ends once, by an answer, a failure or the player's giving up.
struct OpenRequest {
    std::string endPoint;
    TypeGetter responseType;
    std::function<void(const Shared<Record>&)> success;
    FailureCallback failure;
    bool isQuiet;
    Shared<KeptRequest> kept;  // its copy on the device; most have none
    // Built from endPoint, which therefore has to stay declared above it.
    Shared<EndPointPayload> shown = Make<EndPointPayload>(endPoint);  // what the overlay knows of it
    bool isOver = false;
};
using Open = std::shared_ptr<OpenRequest>;

// Those that the player waits for. The client owns them.
std::vector<std::weak_ptr<OpenRequest>> g_awaited;

// Also false when there is no screen manager yet.
bool IsOverlayOpen() {
    const Ref<VantorScreenManager> screens = Game::Get()->FindInChildren<VantorScreenManager>();
    return screens && screens->IsOverlayOpen(OverlayNames::NetworkRequestOverlay);
}

void ShowFailure(OpenRequest& request, int status, const std::string& message) {
    // A quiet request turns loud with its first message. The first call logs and opens the overlay
    // with an error payload; a second one finds isQuiet false and routes Network_RequestFailed
    // instead.
    if (!std::exchange(request.isQuiet, false))
        return EventRouter::Route(GameEventCode::Network_RequestFailed, List<Value>{status, message});
    Debug::LogError("{0}: {1} {2}", request.endPoint, status, message);
    request.shown = Make<ErrorPayload>(request.endPoint, status, message);
    EventRouter::Route(VantorUIEventCode::OpenOverlay,
                       List<Value>{OverlayNames::NetworkRequestOverlay, request.shown});
}

// While the player reads that there is no answer, the same request goes on. An answer closes the message, and he is
// where he was; a tap gives the request up.
bool GoesOn(OpenRequest& request, bool areTriesOver) {
    // Until the tries are used up, a request goes on unless it is over.
    if (request.isOver || !areTriesOver) return !request.isOver;
    // A quiet request without a kept copy ends here unseen, and so does a loud one whose overlay
    // has been closed. A quiet one with a copy goes on and becomes loud through ShowFailure.
    if (request.isQuiet ? !request.kept : !IsOverlayOpen()) return false;
    ShowFailure(request, 0, "");
    return true;
}

void HandleRequestFailure(const Open& request, int status, std::string message) {
    // The first ending counts: a failure that arrives after an answer or after giving up changes
    // nothing.
    if (std::exchange(request->isOver, true)) return;
    if (status == 0 && message == kUnreadableResponse) message += " from " + request->endPoint;
    if (status == Game::kUpdateRequiredErrorCode) {
        // Set before the caller's callback runs, so that the callback can already see it.
        DatabaseAssetManager::m_dataUpdateRequired = true;
        Analytics::DatabaseAsset::SetTriggerLocation(request->endPoint);
    }
    if (request->failure) Guard(nullptr, "a request's failure", [&] { request->failure(status, message); });
    // Marked before ShowFailure, which for a quiet request puts a new payload in place of this
    // one.
    request->shown->IsOver = true;
    request->shown->Failure = List<Value>{status, message};
    if (!request->isQuiet || request->kept) ShowFailure(*request, status, message);
}

// Works in two steps: the common base carries the server time and the profile, the game's
// BaseResponse adds the battle pass and content version. A reply of neither type is logged, yet
// the success callback still runs.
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

void HandleResponse(const Open& request, const Shared<Record>& response) {
    // Before the null check, so the kept copy learns of the 200 even when the body couldn't be
    // read.
    if (request->kept) request->kept->DropAfter(200);
    if (!response) {
        Debug::LogError("Game:NetworkRequest - received a null success response, expected a {0}.",
                        request->responseType().fullName);
        // Must come before isOver is set, or HandleRequestFailure would return at once. Status 0
        // with this text makes it add the end point to the message.
        return HandleRequestFailure(request, 0, std::string(kUnreadableResponse));
    }
    // A late answer to a request that was given up stops here, so neither its profile nor its
    // callback takes effect.
    if (std::exchange(request->isOver, true)) return;
    // Before the callback, which can then rely on the new server time and profile.
    HandleBaseResponse(*response.As<VantorResponse>(), request->endPoint);
    if (request->success) Guard(nullptr, "a request's success", [&] { request->success(response); });
    request->shown->IsOver = true;
    // Tests the present state: a request that began quietly but has shown a message since sends
    // this event too.
    if (!request->isQuiet) EventRouter::Route(GameEventCode::Network_RequestSucceeded);
}

void Execute(const EncodedRequest& encoded, const RecordReader& read, const FailureCallback& fail,
             const RequestPatience& patience) {
    IBackend& client = VantorBackend::Get()->Client();
    if (encoded.file)
        client.Execute(encoded.path, encoded.payload, *encoded.file, read, fail, patience);
    else
        client.Execute(encoded.path, encoded.payload, read, fail, patience);
}

}  // namespace

// False means that nothing was sent and neither callback will run. True says just that the request
// is under way.
bool Game::NetworkRequest(const PreparedRequest& prepared, std::function<void(const Shared<Record>&)> success,
                          FailureCallback failure, bool isQuietRequest) {
    if (!LoginManager::IsLoggedIn()) {
        Debug::LogError("Game:NetworkRequest - User is not currently logged in!");
        return false;
    }
    const auto request =
        std::make_shared<OpenRequest>(prepared.encoded.path, prepared.response, std::move(success),
                                      std::move(failure), isQuietRequest, prepared.kept);
    if (!isQuietRequest) {
        EventRouter::Route(GameEventCode::Network_RequestStarted, request->endPoint);
        // A loud request that starts while the overlay is open doesn't open it a second time.
        if (!IsOverlayOpen())
            EventRouter::Route(VantorUIEventCode::OpenOverlay,
                               List<Value>{OverlayNames::NetworkRequestOverlay, request->shown});
    }
    // The list holds weak pointers, so entries whose closures the client has let go are swept out
    // here.
    std::erase_if(g_awaited, [](const auto& awaited) { return awaited.expired(); });
    // Quiet requests without a copy stay off the list, so GiveUpRequests doesn't touch them.
    if (!isQuietRequest || request->kept) g_awaited.push_back(request);

    // Parsing happens when the bytes are read, handling when the returned function is called, so
    // the parsing step must not touch the game's state.
    const RecordReader read = [request](const std::string& bytes) -> std::function<void()> {
        return [request, response = ParseRecord(request->responseType, bytes)] {
            HandleResponse(request, response);
        };
    };
    const FailureCallback fail = [request](int status, const std::string& message) {
        if (request->kept) request->kept->DropAfter(status);
        HandleRequestFailure(request, status, message);
    };
    // The exchange clears the switch, so a single request fails. Otherwise a kept request goes out
    // with its copy's nonce, the same one that SendKeptRequests uses later.
    if (std::exchange(m_debugFailNextNetworkRequest, false))
        MainThread::Post([fail] { fail(0, "Failed on purpose"); });  // in a later frame, like every response
    else
        Execute(prepared.encoded, read, fail,
                {[request](bool areTriesOver) { return GoesOn(*request, areTriesOver); },
                 request->kept ? request->kept->nonce : prepared.nonce});
    return true;
}

bool Game::GiveUpRequests() {
    bool hasAny = false;
    // The list is emptied before any callback runs, so a request that a failure callback starts
    // lands in the new list and isn't given up with the old ones.
    for (const auto& awaited : std::exchange(g_awaited, {})) {
        const Open request = awaited.lock();
        if (!request || request->isOver) continue;
        hasAny = true;
        // Must come before the failure: with no copy, a request that is still quiet ends without a
        // message, and a late reply can't drop the copy, which stays for SendKeptRequests.
        request->kept = nullptr;  // from now on its copy counts
        HandleRequestFailure(request, 0, "");
    }
    return hasAny;
}

// What they bring comes with the sync, which doesn't wait for long: the unanswered ones go before the next one, too.
void Game::SendKeptRequests() {
    constexpr double kPatience = 10;  // seconds
    for (const Shared<KeptRequest>& kept : KeptRequest::OfPlayer()) {
        // Serves failures and answers alike; the reader below ignores the bytes and passes 200.
        const auto drop = [kept](int status, const std::string& message) {
            Debug::Log("{0}, sent again: {1} {2}", kept->path, status, message);
            kept->DropAfter(status);
        };
        // The time runs from the first question, not from the sending: asked first at 100, a
        // report may go on until 110. It also stops once another player is logged in.
        const auto goesOn = [kept, end = std::optional<double>()](bool) mutable {
            if (!end) end = Clock::RealTime() + kPatience;
            return Clock::RealTime() < *end && kept->player == LoginManager::UserId();
        };
        const RecordReader read = [drop](const std::string&) { return [drop] { drop(200, ""); }; };
        Guard(nullptr, "sending a report again", [&] {
            Execute(kept->Encoded(), read, drop, {goesOn, kept->nonce});
        });
    }
}

void Game::AddNetworkRequestHeaders(std::map<std::string, std::string>& headers) {
    // Looked up for each request, so a new hash goes out without a new login.
    headers["vantor-hash-version"] = DatabaseAssetManager::GlobalHash();
    // Simulated time outruns the backend's clock. A backend in developer mode catches up with this.
    if (Clock::IsHeadless() && Exists() && Get()->HasServerTime())
        headers["vantor-simulated-time"] = ServerUtcDateTime().ToIso();
}

}  // namespace torvex::game
