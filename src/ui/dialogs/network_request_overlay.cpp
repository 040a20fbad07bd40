/*
 * Covers the screen while a network request runs, closes when it succeeds and shows the error when
 * it fails. A request reaches it in two ways: as the payload that opened it, kept in m_request and
 * polled by OnUpdate, or through the Network events subscribed to on the way in. Both ways end in
 * the same success and failure handlers. Two status codes lead further, to a popup for newer data
 * or to a system dialog that asks for a newer game.
 */
#include "ui/dialogs/network_request_overlay.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/localisation/texts.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "platform/device/vantor_core.h"
#include "ui/dialogs/data_update_required_popup.h"
#include "ui/kit/screen_sample.h"
#include "ui/main/destinations.h"

namespace torvex::game {

DESCRIBE(NetworkRequestOverlay, RequestOverlay) { FIELDS(m_storePage); }

// ---------------------------------------------------------------- opening and closing

void NetworkRequestOverlay::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    const auto request = payload.If<Shared<EndPointPayload>>().value_or(nullptr);
    m_pausedForForcedUpgrade = false;
    // A payload without a request leaves the current one as it is.
    if (!request) return;
    m_request = request;
    // Started even for a request that has already failed, because the waiting state has to know
    // the end point before ShowError adds the failure.
    StartRequest(request->EndPoint);
    if (const auto* error = dynamic_cast<const ErrorPayload*>(request.Get()))
        ShowError(error->StatusCode, error->Message);
}

void NetworkRequestOverlay::OnWillTransitionIn() {
    RequestOverlay::OnWillTransitionIn();
    SubscribeTo(GameEventCode::Network_RequestStarted, &NetworkRequestOverlay::OnNetworkRequestStarted);
    SubscribeTo(GameEventCode::Network_RequestSucceeded, [this] { OnNetworkRequestSucceeded(); });
    SubscribeTo(GameEventCode::Network_RequestFailed, &NetworkRequestOverlay::OnNetworkRequestFailed);
}

void NetworkRequestOverlay::OnWillTransitionOut() {
    RequestOverlay::OnWillTransitionOut();
    // Otherwise OnUpdate could still find the request over and handle its end while the overlay is
    // leaving.
    m_request = nullptr;
}

// ---------------------------------------------------------------- the request

void NetworkRequestOverlay::OnNetworkRequestStarted(const Value& payload) {
    // From here on the events tell how the request ends. A kept older request that is over would
    // close the overlay under the new one.
    m_request = nullptr;
    StartRequest(payload.If<std::string>().value_or(""));
}

void NetworkRequestOverlay::StartRequest(const std::string& endPoint) {
    m_isSocialLogin = endPoint == kSocialLoginEndPoint;
    StartWaiting(endPoint, !m_isSocialLogin);
}

void NetworkRequestOverlay::OnUpdate() {
    // The request may have ended before this stood here to hear of it.
    if (m_request && m_request->IsOver) {
        // Copied out before m_request is let go, since the request may be what keeps it alive. A
        // failure of nothing means that the request succeeded.
        const Value failure = m_request->Failure;
        m_request = nullptr;
        return failure.IsNothing() ? OnNetworkRequestSucceeded() : OnNetworkRequestFailed(failure);
    }
    if (const auto report = TakeProgressReport()) Analytics::NetworkRequest::InProgress(*report);
}

void NetworkRequestOverlay::OnNetworkRequestSucceeded() { Close(); }

void NetworkRequestOverlay::OnNetworkRequestFailed(const Value& payload) {
    m_request = nullptr;
    // A failed social login closes the overlay without showing an error.
    if (m_isSocialLogin) return Close();
    const auto list = payload.If<List<Value>>();
    // Expects exactly a status and a message. A wrong count or a status that isn't an int32 gives
    // nullopt, while a message that isn't a string is merely taken as empty.
    const auto status = list && list->Count() == 2 ? (*list)[0].If<int32_t>() : std::nullopt;
    if (!status)
        return Debug::LogError(
            "NetworkRequestOverlay:OnNetworkRequestFailed expected to receive a two object array, containing "
            "an int and a string.");
    ShowError(*status, (*list)[1].If<std::string>().value_or(""));
    if (*status == kUpdateRequiredErrorCode) {
        // The popup may outlast this overlay, so its callback holds a Ref and checks it before
        // going on.
        const auto data = Make<DataUpdateRequiredPopup::Data>([overlay = Ref(this)] {
            if (overlay) overlay->OnTapToContinue();
        });
        EventRouter::Route(VantorUIEventCode::OpenPopup,
                           List<Value>{PopupNames::DataUpdateRequiredPopup, data});
    } else if (*status == kUpgradeRequiredErrorCode) {
        ShowUpgradeDialog();
    }
}

// ---------------------------------------------------------------- what is seen

void NetworkRequestOverlay::ShowError(int status, const std::string& message) {
    const std::string shown = ExtractValueFromJSON(message, "message");
    Report report = ShowFailure(status, shown);
    report["ServerId"] = ExtractValueFromJSON(message, "serverId");
    report["StatusMessage"] = shown;
    Analytics::NetworkRequest::Failed(report);
}

// Looks for the key as plain text instead of parsing, and expects a string value directly behind
// the colon. No text, no key or no closing quote gives "NA".
std::string NetworkRequestOverlay::ExtractValueFromJSON(const std::string& text, const std::string& key) {
    if (text.empty() || key.empty()) return "NA";
    const size_t found = text.find(key);
    // A text without the key is returned whole, so a plain sentence from the server can be shown
    // as it is.
    if (found == text.npos) return text;
    // The three characters are the key's closing quote, the colon and the value's opening quote.
    // In {"message":"No"} the key is found at 2, so start is 2 + 7 + 3 = 12, end is 14 and the
    // result is No.
    const size_t start = found + key.size() + 3;  // behind ":"
    const size_t end = start < text.size() ? text.find('"', start) : text.npos;
    return end == text.npos ? "NA" : text.substr(start, end - start);
}

// ---------------------------------------------------------------- ways on

void NetworkRequestOverlay::ShowUpgradeDialog() {
    // Cleared while the dialog is up, so coming back to the game before an answer doesn't open a
    // second one.
    m_pausedForForcedUpgrade = false;
    Analytics::ForceUpdate::TryLogPopup();
    VantorCore::ShowSystemDialog(Localise(LocalisationKeys::SYSTEM_APP_UPGRADE_REQUIRED_TITLE),
                                 Localise(LocalisationKeys::SYSTEM_APP_UPGRADE_REQUIRED_MESSAGE),
                                 Localise(LocalisationKeys::BUTTON_GO_TO_PLAY_STORE), "",
                                 [overlay = Ref(this)](bool) {
                                     if (!overlay) return;
                                     // Set before the store page opens, because opening it can
                                     // pause the game, and OnAppPause needs the flag when the
                                     // player returns. The answer's bool isn't used: any answer
                                     // leads to the store.
                                     overlay->m_pausedForForcedUpgrade = true;
                                     OpenWebPage(overlay->m_storePage);
                                 });
}

// Who comes back without a newer game is asked again.
void NetworkRequestOverlay::OnAppPause(bool isPaused) {
    // Acts on the return, not on the pause. ShowUpgradeDialog clears the flag, so each visit to
    // the store leads to one more dialog.
    if (!isPaused && Game::Exists() && m_pausedForForcedUpgrade) ShowUpgradeDialog();
}

namespace {

const ScreenSample kWaitingSample({.name = OverlayNames::NetworkRequestOverlay,
                                   .data = [] { return Make<EndPointPayload>("api/game/sync"); }});
// An ErrorPayload makes RefreshContent show the failure at once, with no request sent. Its message
// has no "message" key and so appears whole.
const ScreenSample kFailedSample(
    {.name = OverlayNames::NetworkRequestOverlay, .variant = "failed", .data = [] {
         return Make<ErrorPayload>("api/game/garage/buycar", 409, "This car costs 5,000, you have 3,000");
     }});

}  // namespace

}  // namespace torvex::game
