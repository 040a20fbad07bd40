// Covers the display while the backend works on a request, so that the player can't act on what may change. A failure
// is shown with a way on.
#pragma once

#include "game/base/network_request_payloads.h"
#include "ui/dialogs/request_overlay.h"

namespace torvex::game {

class NetworkRequestOverlay : public RequestOverlay {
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

private:
    void OnNetworkRequestStarted(const Value& payload);
    void OnNetworkRequestSucceeded();
    void OnNetworkRequestFailed(const Value& payload);

    void StartRequest(const std::string& endPoint);
    void ShowError(int status, const std::string& message);
    void ShowUpgradeDialog();

    std::string m_storePage;  // where a newer game is to be had
    bool m_isSocialLogin = false;
    bool m_pausedForForcedUpgrade = false;  // the player has gone to the store
    Shared<EndPointPayload> m_request;      // as its sender follows it
};

}  // namespace torvex::game
