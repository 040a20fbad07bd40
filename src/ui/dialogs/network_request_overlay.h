// Covers the display while the backend works on a request, so that the player can't act on what may change. A failure
// is shown with a way on.
#pragma once

#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/widgets/vantor_text.h"
#include "game/popups/network_request_payloads.h"

namespace torvex::game {

class NetworkRequestOverlay : public VantorScreenBase {
    REGISTERED(NetworkRequestOverlay)
public:
    static constexpr const char* kSocialLoginEndPoint =
        "SocialLogin";  // isn't timed; its failure only closes
    static constexpr int kUpdateRequiredErrorCode = 406, kUpgradeRequiredErrorCode = 426;

    // One value of a compact JSON text, without reading the rest: "NA" for an empty text, the whole text without key.
    static std::string ExtractValueFromJSON(const std::string& text, const std::string& key);

    void OnUpdate() override;
    void OnAppPause(bool isPaused) override;
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;

    void OnTapToContinue();  // pressed

private:
    void OnNetworkRequestStarted(const Value& payload);
    void OnNetworkRequestSucceeded();
    void OnNetworkRequestFailed(const Value& payload);

    void StartRequest(const std::string& endPoint);
    void ShowErrorTexts(bool isShown);
    void ShowError(int status, const std::string& message);
    void ShowUpgradeDialog();
    std::string SecondsWaited() const;

    Ref<VantorText> m_errorLabel1, m_errorLabel2, m_tapToContinueLabel;
    Ref<VantorText> m_errorLabel3, m_errorLabel4, m_retryingLabel;  // hidden in both states
    Ref<Node> m_tapToContinueTrigger;                               // takes the tap
    Ref<Node> m_spinnerElement, m_internetElement;  // seen from the start of a request until the cover leaves
    std::string m_storePage;                        // where a newer game is to be had

    std::string m_endPoint;  // of the request that is waited for; empty when there is none
    bool m_isSocialLogin = false;
    double m_networkAccessStartTime = 0;  // real time; 0 while none is timed
    float m_networkAccessLogTime = 0;     // seconds since the last report
    std::map<std::string, std::string> m_networkAccessAnalytics;
    bool m_pausedForForcedUpgrade = false;  // the player has gone to the store
    Shared<EndPointPayload> m_request;      // as its sender follows it
};

}  // namespace torvex::game
