// The one entry to adverts. Before Initialize every call answers false or does nothing.
#pragma once

#include "core/signal.h"
#include "platform/service.h"
#include "platform/services/privacy.h"

namespace torvex::game {

class IAdProviderStrategy;

class VantorAds : public VantorSingleton<VantorAds> {
    REGISTERED(VantorAds)
public:
    NESTED_ENUM(AdType, int32_t, k_none, k_rewardedVideo, k_interstitial, k_banner, k_offerWall)
    NESTED_ENUM(BannerPosition, int32_t, TopLeft, TopCenter, TopRight, Centered, CenterLeft, CenterRight,
                BottomLeft, BottomCenter, BottomRight, TopCenterShort, BottomCenterShort)
    NESTED_ENUM(GDPRConsent, int32_t, Unknown, NotNeeded, Pending, Given, NotGiven)
    NESTED_ENUM(ShowAdResult, int32_t, Success, ZoneNotSpecified = 10001, NoCachedAd, ZoneNotCorrect,
                ZoneNotHandled, UnHandledAdType, AdProviderError, UnknownAdUnit, AdPlaybackInProgress)
    static constexpr int k_nDefaultAdZone = -1, k_nCurrentAdZone = -2;  // both stand for the first zone

    // A place in the game where adverts of one type are shown.
    struct AdZone {
        REGISTERED_VALUE(AdZone)
        std::string m_name;
        AdType m_adType = AdType::k_none;
        std::string m_placementName, m_rewardCurrency;
        std::string m_rewardMessage,
            m_rewardConfirm;  // what a screen may say before and after a rewarded one
        BannerPosition m_bannerPosition = BannerPosition::TopLeft;

        bool IsValid() const {
            return !m_name.empty() && !m_placementName.empty() && m_adType != AdType::k_none;
        }
    };
    struct AdUnit {
        REGISTERED_VALUE(AdUnit)
        std::string UnitId;
        VantorAds::AdType AdType = VantorAds::AdType::k_none;
    };
    struct Configuration {
        std::string ApiKey;
        std::vector<AdZone> AdZones;
        std::vector<AdUnit> AdUnits;
        bool OptOutPersonalizedAds = false;
    };
    struct ErrorDescription {
        int32_t ErrorCode = 0;
        std::string ErrorName, Description, NetworkName, NetworkPlacement, Placement, CreativeId;
        std::string ToString() const;
    };
    struct RevenueInfo {
        VantorAds::AdType AdType = VantorAds::AdType::k_none;
        double Revenue = 0;
        std::string CountryCode, NetworkName, AdUnitIdentifier, Placement;
    };

    // ---- events; they outlive the service, so listeners pass themselves as the target
    static inline Signal<const std::string&, int32_t>
        IncentivePerformed;  // a rewarded video was watched to its end
    static inline Signal<> InterstitialClosed, AdClosed;
    static inline Signal<AdType, bool> AdAvailabilityChanged;
    static inline Signal<ShowAdResult, const ErrorDescription&> ErrorOccured;
    static inline Signal<const RevenueInfo&> RevenuePaid;

    std::vector<AdZone> m_adZones;

    VantorAds();
    ~VantorAds() override;
    void Initialize(bool optOutOfPersonalizedAds, bool useDefaultImpl);  // the default one has no adverts
    static bool HasInitialized() { return Exists() && Get()->m_adProvider; }
    static bool IsShowingAd();  // a banner counts
    void OnAppPause(bool isPaused) override;

    // ---- showing; false, with ErrorOccured, when it is refused
    using Placement = std::optional<std::string>;
    bool ShowAd(AdType type, const Placement& placement);
    bool ShowAd(int adZoneIndex);
    bool ShowRewardedVideo(const Placement& placement) { return ShowAd(AdType::k_rewardedVideo, placement); }
    bool ShowInterstitial(const Placement& placement) { return ShowAd(AdType::k_interstitial, placement); }
    bool ShowBanner(const Placement& placement = {}) { return ShowAd(AdType::k_banner, placement); }
    bool ShowOfferWall(const Placement& placement) { return ShowAd(AdType::k_offerWall, placement); }
    // A rewarded video, as soon as it is ready within so much game time. Callbacks may be empty.
    using Callback = std::function<void()>;
    void ShowAd(const std::string& placement, double timeoutSeconds, Callback adDisplayed, Callback complete,
                Callback error);

    // ---- loading
    void TryCacheAd(AdType type);
    void CacheAd(int adZoneIndex);
    void CachePlacement(const std::string& placement);
    void CacheRewardedVideo() { TryCacheAd(AdType::k_rewardedVideo); }
    void CacheInterstitial() { TryCacheAd(AdType::k_interstitial); }
    void CacheBanner() { TryCacheAd(AdType::k_banner); }
    void CacheOfferWall() { TryCacheAd(AdType::k_offerWall); }
    bool IsAdTypeAvailable(AdType type) const;
    bool IsRewardedVideoAvailable() const { return IsAdTypeAvailable(AdType::k_rewardedVideo); }
    bool IsInterstitialAvailable() const { return IsAdTypeAvailable(AdType::k_interstitial); }
    bool IsBannerAvailable() const { return IsAdTypeAvailable(AdType::k_banner); }
    bool IsOfferWallAvailable() const { return IsAdTypeAvailable(AdType::k_offerWall); }
    bool IsAdZoneAvailable(const std::string& placementName) const;
    bool IsAdCached(int adZoneIndex) const;
    // Answer for the type; the zone plays no part.
    bool IsVideoIncentiveAvailable(int /*adZoneIndex*/) const { return IsRewardedVideoAvailable(); }
    bool OfferWallAvailable(int /*adZoneIndex*/) const { return IsOfferWallAvailable(); }
    const AdZone* GetAdInfo(
        const std::string& placementName) const;  // none, with a warning, unless it is valid

    // ---- the banner; a point is in density-independent pixels from the top left, to the middle of its upper edge
    void CreateBanner(const AdZone* zone, bool isAdaptive);
    void CreateCustomBannerAd(const AdZone* zone, bool isAdaptive, float x, float y);
    void HideBanner();
    void DestroyBanner();

    // ---- consent
    void SetGDPRConsent(GDPRConsent consent);
    GDPRConsent GetGDPRConsent() const;
    void OptOutOfPersonalizedAds(bool optOut);
    void SetUserId(const std::string& id);
    void OnProcessConsent(const std::string& dpsName, PrivacyConsent::ConsentTypes consentType, bool enable);

private:
    IAdProviderStrategy& Provider() const;
    const AdZone* ZoneAt(int index) const;
    Routine ShowAdAsync(std::string placement, double timeoutSeconds, Callback adDisplayed, Callback complete,
                        Callback error);

    std::unique_ptr<IAdProviderStrategy> m_adProvider;
    std::vector<AdUnit> m_adUnits;
    std::string m_appKey;  // stays empty in the template
    mutable bool m_hasWarned = false;
};

// Owns the banner of the screen that it is on. The screen calls it as it opens and closes.
class BannerObject : public Component {
    REGISTERED(BannerObject)
public:
    void OnScreenOpened();
    void OnScreenClosed() { DestroyBanner(); }
    void CreateBannerFixedPositions(bool isAdaptive);
    void CreateCustomBannerAd(bool isAdaptive);  // at its own rectangle
    void ShowBanner();
    void HideBanner();
    void DestroyBanner();
    void HideForPopup();
    void ShowForPopup();

    void OnDisable() override { HideBanner(); }

private:
    std::string m_placementName;
    std::optional<VantorAds::AdZone> m_adZone;
    bool m_isShowBannerCalled = false;
};

// Counts its creations across runs, and tells when the player may be asked for consent to adverts.
class PrivacyConsentComponent : public Component {
    REGISTERED(PrivacyConsentComponent)
public:
    static constexpr const char* k_numSessionsKey = "AdSessions";
    static inline Signal<> AskForConsent;
    int32_t SessionUntilConsentPrompt = 2;

    void OnCreate() override;
    bool CanAskForConsent() const { return m_currentSession >= SessionUntilConsentPrompt; }
    static void HasGivenConsent() { VantorAds::Create()->SetGDPRConsent(VantorAds::GDPRConsent::Given); }
    static void HasNotGivenConsent() {
        VantorAds::Create()->SetGDPRConsent(VantorAds::GDPRConsent::NotGiven);
    }

private:
    int32_t m_currentSession = 0;
};

}  // namespace torvex::game
