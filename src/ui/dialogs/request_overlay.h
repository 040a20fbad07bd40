// What the two overlays share that block the display while the game waits for a server.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/widgets/spinner_element.h"
#include "engine/uikit/widgets/vantor_text.h"
#include "platform/analytics/payload.h"

namespace torvex::game {

// Signal bars that run while the connection is missing or too slow.
class InternetElement : public Component {
    REGISTERED(InternetElement)
public:
    static constexpr float kInternetAvailabilityPollFrequency = 1;  // seconds

    bool InternetAvailable() const { return m_internetAvailable; }
    void StartDetecting();
    void StopDetecting();

    void OnCreate() override { ShowFrame(std::nullopt); }
    void OnUpdate() override;

private:
    Routine InternetNotAvailable();
    void ShowFrame(std::optional<size_t> frame);

    std::vector<Ref<Image>> m_WIFI;
    bool m_internetAvailable = true;
    std::optional<double> m_internetAvailabilityPollTime;  // real time; none while not detecting
    RoutineHandle m_animation;
};

class RequestOverlay : public VantorScreenBase {
    REGISTERED(RequestOverlay)
public:
    void OnWillTransitionIn() override;  // it lies over whatever is open
    void OnWillTransitionOut() override;
    // After a failure the back key leads on as a tap does, and never reaches what this covers.
    bool IgnoreRaycastBack() const override { return !ShowsError(); }
    void OnBackButton() override;

    void OnTapToContinue();  // after a failure the player's state is fetched anew

protected:
    using Report = TextPayload;  // for analytics

    void StartWaiting(std::string endPoint, bool isTimed);
    void StopTiming() { m_startTime.reset(); }
    // Called once a frame; gives a report every two seconds while a request is timed.
    std::optional<Report> TakeProgressReport();
    // Gives the report of the failure.
    Report ShowFailure(int status, const std::string& message);

private:
    bool ShowsError() const { return m_tapToContinueTrigger && m_tapToContinueTrigger->IsActive(); }
    void ShowErrorTexts(bool isShown);
    Report DescribeWait() const;

    Ref<VantorText> m_errorLabel1, m_errorLabel2, m_tapToContinueLabel;
    Ref<VantorText> m_errorLabel3, m_errorLabel4, m_retryingLabel;  // hidden in both states
    Ref<Node> m_tapToContinueTrigger;                               // takes the tap
    Ref<SpinnerElement> m_spinnerElement;
    Ref<InternetElement> m_internetElement;

    std::string m_endPoint;
    std::optional<double> m_startTime;  // real time; none while no request is timed
    float m_secondsSinceReport = 0;
};

}  // namespace torvex::game
