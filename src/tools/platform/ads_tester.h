// The adverts screen: shows adverts of each kind, moves the banner, and sets what the player agrees to.
#pragma once

#include "engine/uikit/dropdown.h"
#include "engine/uikit/label.h"
#include "platform/ads/vantor_ads.h"

namespace torvex::game {

// The buttons go through m_vantorAds, which is null until OnCreate has run.
class AdsTester : public Component {
    REGISTERED(AdsTester)
public:
    void OnCreate() override;

    void ShowRewardedVideoForPlacement();
    // Names no placement, where the version for a placement passes the name chosen in the
    // dropdown.
    void ShowRewardedVideo() { m_vantorAds->ShowRewardedVideo({}); }
    void ShowInterstitialForPlacement();
    void ShowInterstitial() { m_vantorAds->ShowInterstitial({}); }
    void CacheInterstitial() { m_vantorAds->CacheInterstitial(); }
    void ShowBannerAd();
    void ShowBannerTop();
    void ShowBannerBottom();
    void OpenDebugger();
    // The number is cast to GDPRConsent without a range check, so it must be one of its values.
    void OnGDPRValueChanged(int32_t consentValue);
    void OnTrackingButtonPressed();

private:
    using AdType = VantorAds::AdType;
    void SetupAds();
    void SetupUI();
    // Flips the banner if its zone has this position already, else builds it again there. isLogged
    // turns on the log lines of these steps.
    void ShowBannerAt(VantorAds::BannerPosition position, bool isLogged);

    void OnAdClosed();
    void OnInterstitialClosed();
    void OnIncentivePerformed(const std::string& reward, int32_t amount);
    void OnErrorOccured(VantorAds::ShowAdResult error, const VantorAds::ErrorDescription& description);
    void OnAdStateChanged(AdType adType, bool isAvailable);
    void OnRevenuePaid(const VantorAds::RevenueInfo& revenue);

    Ref<VantorAds> m_vantorAds;
    // SetupUI fills the dropdowns within OnCreate, so they must be set by then.
    Ref<Dropdown> m_interstitialAdZone, m_rewardedVideoAdZone, m_gdprOptions;
    Ref<Label> m_interstitalAvailableText, m_rewardedVideoAvailableText, m_trackingButtonText;
    std::vector<std::string> m_interstitialZones, m_rewardedVideoZones;  // as the dropdowns list them
    // Handed to Initialize at the start; later presses of the tracking button flip it.
    bool m_optOutPersonalized = false;
    bool m_isShowingBannerAds = false;  // as far as this screen knows
};

}  // namespace torvex::game
