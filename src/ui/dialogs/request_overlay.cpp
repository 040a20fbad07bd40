/*
 * Runs the wait for a server's answer: a derived overlay starts the wait with an endpoint, polls
 * for progress reports and turns a failure into error texts and a last report. The optional start
 * time is the shared clock; it is empty for untimed requests and after a failure, and that alone
 * ends the progress reports. Once an error shows, a tap or the back key closes the overlay and
 * resets the game. The signal bars poll the connection by themselves, from the start of the wait
 * until the overlay leaves.
 */
#include "ui/dialogs/request_overlay.h"

#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "platform/device/vantor_core.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {

DESCRIBE(InternetElement, Component) { FIELDS(m_WIFI); }
DESCRIBE(RequestOverlay, VantorScreenBase) {
    FIELDS(m_errorLabel1, m_errorLabel2, m_errorLabel3, m_errorLabel4, m_retryingLabel, m_tapToContinueLabel,
           m_tapToContinueTrigger, m_internetElement, m_spinnerElement);
    OPERATIONS(OnTapToContinue);
}

void RequestOverlay::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    if (ScreenManager::Exists()) ScreenManager::Get()->PlaceAboveAllScreens(*this);
}

void RequestOverlay::StartWaiting(std::string endPoint, bool isTimed) {
    m_endPoint = std::move(endPoint);
    m_startTime = isTimed ? std::optional(Clock::RealTime()) : std::nullopt;
    m_secondsSinceReport = 0;
    if (m_internetElement) m_internetElement->StartDetecting();
    if (m_spinnerElement) m_spinnerElement->StartSpinner();
    ShowErrorTexts(false);
}

std::optional<RequestOverlay::Report> RequestOverlay::TakeProgressReport() {
    constexpr float kReportSeconds = 2;
    if (!m_startTime) return std::nullopt;
    // The count restarts from 0 and drops what lies over the limit: with frames of 0.3 s a report
    // comes on the seventh, at 2.1 s, and the next one seven frames later.
    m_secondsSinceReport += Clock::UnscaledStep();
    if (m_secondsSinceReport < kReportSeconds) return std::nullopt;
    m_secondsSinceReport = 0;
    return DescribeWait();
}

RequestOverlay::Report RequestOverlay::ShowFailure(int status, const std::string& message) {
    SetText(m_errorLabel1, LoginManager::GetUserIdString());
    SetText(m_errorLabel2, Format("Status: {0}, Message: {1}", status, message));
    ShowErrorTexts(true);

    // Described before StopTiming, because the duration is measured from m_startTime.
    Report report = DescribeWait();
    report["StatusCode"] = std::to_string(status);
    report["ConnectionType"] = NameOf(VantorCore::GetConnectionType());
    StopTiming();
    return report;
}

RequestOverlay::Report RequestOverlay::DescribeWait() const {
    const double now = Clock::RealTime();
    // A wait from 10.0 to 12.3 gives "2.3"; without a start time, now is taken from itself and the
    // duration is 0.
    return {{"Endpoint", m_endPoint}, {"Duration", Format("{0:N1}", now - m_startTime.value_or(now))}};
}

void RequestOverlay::ShowErrorTexts(bool isShown) {
    for (const Ref<VantorText>& label : {m_errorLabel1, m_errorLabel2, m_tapToContinueLabel})
        SetActive(label, isShown);
    for (const Ref<VantorText>& label : {m_errorLabel3, m_errorLabel4, m_retryingLabel})
        SetActive(label, false);
    // ShowsError reads this node's state, so this line also decides whether the back key leads on.
    SetActive(m_tapToContinueTrigger, isShown);
}

void RequestOverlay::OnBackButton() {
    if (ShowsError()) OnTapToContinue();
}

void RequestOverlay::OnTapToContinue() {
    Close();
    Game::ResetAndSync();
}

void RequestOverlay::OnWillTransitionOut() {
    VantorScreenBase::OnWillTransitionOut();
    if (m_internetElement) m_internetElement->StopDetecting();
    if (m_spinnerElement) m_spinnerElement->StopSpinner();
    StopTiming();
}

// ---------------------------------------------------------------- the connection

void InternetElement::StartDetecting() {
    StopDetecting();
    m_internetAvailabilityPollTime = Clock::RealTime() + kInternetAvailabilityPollFrequency;
}

void InternetElement::StopDetecting() {
    // Back to true, so that the next loss counts as a new one and starts the animation again.
    m_internetAvailable = true;
    m_internetAvailabilityPollTime.reset();
    Stop(m_animation);
    ShowFrame(std::nullopt);
}

void InternetElement::OnUpdate() {
    if (!m_internetAvailabilityPollTime || Clock::RealTime() < *m_internetAvailabilityPollTime) return;
    using ConnectionType = VantorCore::ConnectionType;
    const ConnectionType type = VantorCore::GetConnectionType();
    const bool isAvailable = VantorCore::IsInternetAvailable() && type != ConnectionType::None &&
                             type != ConnectionType::Mobile2G && type != ConnectionType::Mobile3G;
    // Also ends a running animation and hides the bars, besides setting the next poll.
    if (isAvailable) return StartDetecting();

    // The exchange lets only the first failed poll start the animation; later ones just set the
    // next poll. An empty list must not start it, as the routine takes a remainder by the list's
    // size.
    if (std::exchange(m_internetAvailable, false) && !m_WIFI.empty())
        m_animation = Start(InternetNotAvailable());
    m_internetAvailabilityPollTime = Clock::RealTime() + kInternetAvailabilityPollFrequency;
}

Routine InternetElement::InternetNotAvailable() {
    // Never ends by itself; StopDetecting stops it. Three bars give frames 0, 1, 2, 0, half a
    // second each.
    for (size_t frame = 0;; frame = (frame + 1) % m_WIFI.size()) {
        ShowFrame(frame);
        co_await RealSeconds(0.5);
    }
}

void InternetElement::ShowFrame(std::optional<size_t> frame) {
    // An index never equals an empty optional, so no frame means that all bars are off.
    for (size_t i = 0; i < m_WIFI.size(); ++i)
        if (m_WIFI[i]) m_WIFI[i]->SetEnabled(i == frame);
}

}  // namespace torvex::game
