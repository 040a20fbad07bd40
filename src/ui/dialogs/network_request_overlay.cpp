#include "ui/dialogs/network_request_overlay.h"

#include "engine/uikit/localisation/texts.h"
#include "game/analytics/analytics.h"
#include "game/main/game.h"
#include "game/main/login_manager.h"
#include "platform/device/vantor_core.h"
#include "ui/dialogs/data_update_required_popup.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {

DESCRIBE(NetworkRequestOverlay, VantorScreenBase) {
    FIELDS(m_errorLabel1, m_errorLabel2, m_errorLabel3, m_errorLabel4, m_retryingLabel, m_tapToContinueLabel,
           m_tapToContinueTrigger, m_internetElement, m_spinnerElement, m_storePage);
    OPERATIONS(OnTapToContinue);
}

// ---------------------------------------------------------------- opening and closing

void NetworkRequestOverlay::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    const auto request = payload.If<Shared<EndPointPayload>>().value_or(nullptr);
    m_pausedForForcedUpgrade = false;
    if (!request) return;
    m_request = request;
    StartRequest(request->EndPoint);
    ShowErrorTexts(false);
    if (const auto* error = dynamic_cast<const ErrorPayload*>(request.Get()))
        ShowError(error->StatusCode, error->Message);
}

// It lies over whatever is open.
void NetworkRequestOverlay::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    if (ScreenManager::Exists()) {
        const int order = ScreenManager::Get()->GetHighestSortingOrderExcludingScreen(this);
        if (order > GetHighestSortingOrder()) SetSortingOrder(order);
    }
    SubscribeTo(GameEventCode::Network_RequestStarted, &NetworkRequestOverlay::OnNetworkRequestStarted);
    SubscribeTo(GameEventCode::Network_RequestSucceeded, [this] { OnNetworkRequestSucceeded(); });
    SubscribeTo(GameEventCode::Network_RequestFailed, &NetworkRequestOverlay::OnNetworkRequestFailed);
}

void NetworkRequestOverlay::OnWillTransitionOut() {
    VantorScreenBase::OnWillTransitionOut();
    SetActive(m_internetElement, false);
    SetActive(m_spinnerElement, false);
    m_endPoint.clear();
    m_request = nullptr;
}

// ---------------------------------------------------------------- the request

void NetworkRequestOverlay::OnNetworkRequestStarted(const Value& payload) {
    m_request = nullptr;
    StartRequest(payload.If<std::string>().value_or(""));
    ShowErrorTexts(false);
}

void NetworkRequestOverlay::StartRequest(const std::string& endPoint) {
    m_endPoint = endPoint;
    m_isSocialLogin = endPoint == kSocialLoginEndPoint;
    m_networkAccessStartTime = m_isSocialLogin ? 0 : Clock::RealTime();
    m_networkAccessAnalytics.clear();
    m_networkAccessLogTime = 0;
    SetActive(m_internetElement, true);
    SetActive(m_spinnerElement, true);
}

std::string NetworkRequestOverlay::SecondsWaited() const {
    return Format("{0:N1}", Clock::RealTime() - m_networkAccessStartTime);
}

void NetworkRequestOverlay::OnUpdate() {
    constexpr float kReportTime = 2;  // seconds
    // The request may have ended before this stood here to hear of it.
    if (m_request && m_request->IsOver) {
        const Value failure = m_request->Failure;
        m_request = nullptr;
        return failure.IsNothing() ? OnNetworkRequestSucceeded() : OnNetworkRequestFailed(failure);
    }
    if (m_endPoint.empty() || m_networkAccessStartTime == 0) return;
    m_networkAccessLogTime += Clock::UnscaledStep();
    if (m_networkAccessLogTime < kReportTime) return;
    m_networkAccessLogTime = 0;
    m_networkAccessAnalytics = {{"Endpoint", m_endPoint}, {"Duration", SecondsWaited()}};
    Analytics::NetworkRequest::InProgress(m_networkAccessAnalytics);
}

void NetworkRequestOverlay::OnNetworkRequestSucceeded() {
    m_networkAccessStartTime = 0;
    Close();
}

void NetworkRequestOverlay::OnNetworkRequestFailed(const Value& payload) {
    m_request = nullptr;
    if (m_isSocialLogin) return Close();
    const auto list = payload.If<List<Value>>();
    const auto status = list && list->Count() == 2 ? (*list)[0].If<int32_t>() : std::nullopt;
    if (!status)
        return Debug::LogError(
            "NetworkRequestOverlay:OnNetworkRequestFailed expected to receive a two object array, containing "
            "an int and a string.");
    ShowError(*status, (*list)[1].If<std::string>().value_or(""));
    if (*status == kUpdateRequiredErrorCode) {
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

void NetworkRequestOverlay::ShowErrorTexts(bool isShown) {
    for (const Ref<VantorText>& label : {m_errorLabel1, m_errorLabel2, m_tapToContinueLabel})
        SetActive(label, isShown);
    for (const Ref<VantorText>& label : {m_errorLabel3, m_errorLabel4, m_retryingLabel})
        SetActive(label, false);
    SetActive(m_tapToContinueTrigger, isShown);
}

void NetworkRequestOverlay::ShowError(int status, const std::string& message) {
    const std::string shown = ExtractValueFromJSON(message, "message");
    SetText(m_errorLabel1, LoginManager::GetUserIdString());
    SetText(m_errorLabel2, Format("Status: {0}, Message: {1}", status, shown));
    ShowErrorTexts(true);

    m_networkAccessAnalytics = {{"Endpoint", m_endPoint},
                                {"Duration", SecondsWaited()},
                                {"ServerId", ExtractValueFromJSON(message, "serverId")},
                                {"StatusCode", std::to_string(status)},
                                {"StatusMessage", shown},
                                {"ConnectionType", NameOf(VantorCore::GetConnectionType())}};
    Analytics::NetworkRequest::Failed(m_networkAccessAnalytics);
    m_networkAccessStartTime = 0;
}

std::string NetworkRequestOverlay::ExtractValueFromJSON(const std::string& text, const std::string& key) {
    if (text.empty() || key.empty()) return "NA";
    const size_t found = text.find(key);
    if (found == text.npos) return text;
    const size_t start = found + key.size() + 3;  // behind ":"
    const size_t end = start < text.size() ? text.find('"', start) : text.npos;
    return end == text.npos ? "NA" : text.substr(start, end - start);
}

// ---------------------------------------------------------------- ways on

void NetworkRequestOverlay::OnTapToContinue() {
    Close();
    Game::ResetAndSync();
}

void NetworkRequestOverlay::ShowUpgradeDialog() {
    m_pausedForForcedUpgrade = false;
    Analytics::ForceUpdate::TryLogPopup();
    VantorCore::ShowSystemDialog(Localise(LocalisationKeys::SYSTEM_APP_UPGRADE_REQUIRED_TITLE),
                                 Localise(LocalisationKeys::SYSTEM_APP_UPGRADE_REQUIRED_MESSAGE),
                                 Localise(LocalisationKeys::BUTTON_GO_TO_PLAY_STORE), "",
                                 [overlay = Ref(this)](bool) {
                                     if (!overlay) return;
                                     overlay->m_pausedForForcedUpgrade = true;
                                     VantorCore::ShowWebPage(overlay->m_storePage);
                                 });
}

// Who comes back without a newer game is asked again.
void NetworkRequestOverlay::OnAppPause(bool isPaused) {
    if (!isPaused && Game::Exists() && m_pausedForForcedUpgrade) ShowUpgradeDialog();
}

namespace {

const ScreenSample kWaitingSample({.name = OverlayNames::NetworkRequestOverlay,
                                   .data = [] { return Make<EndPointPayload>("api/game/sync"); }});
const ScreenSample kFailedSample(
    {.name = OverlayNames::NetworkRequestOverlay, .variant = "failed", .data = [] {
         return Make<ErrorPayload>("api/game/garage/buycar", 409, "This car costs 5,000, you have 3,000");
     }});

}  // namespace

}  // namespace torvex::game
