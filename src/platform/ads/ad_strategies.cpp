/*
 * Serves adverts in two ways: from the HouseAdverts component, or from a mock dialog in the
 * editor. The first strategy loads its full screen adverts once the component reports that it is
 * ready, and loads again after a show or, with growing pauses, after a failure. What becomes of an
 * advert comes back through the listener calls, which update IsShowingAd and the retry counts and
 * go on as VantorAds events. The editor's strategy sends its events from within ShowAd itself.
 */
#include "platform/ads/ad_strategies.h"

#include "engine/app/display.h"
#include "engine/uikit/label.h"
#include "platform/ads/house_adverts.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {
namespace {

using enum VantorAds::AdType;

// Keeps one rewarded video and one interstitial loaded, and has one banner.
class MaxAdsStrategy : public IAdProviderStrategy, HouseAdverts::Listener {
public:
    explicit MaxAdsStrategy(VantorAds& facade) : m_sdk(facade.GetNode()->Add<HouseAdverts>()) {}

    void Initialize(const VantorAds::Configuration& configuration) override {
        m_adZones = configuration.AdZones;
        // The first unit of a type counts: emplace leaves an existing entry alone and returns
        // false for the second.
        for (const VantorAds::AdUnit& unit : configuration.AdUnits)
            if (!m_adUnits.emplace(unit.AdType, unit.UnitId).second)
                Debug::LogError("VantorAds: a second unit for {0} is left out.", unit.AdType);
        if (m_adUnits.empty())
            Debug::LogError(
                "There are no AdUnits set up. You'll need to set up Ad Units for VantorAds to work "
                "correctly.");
        OptOutOfPersonalizedAds(configuration.OptOutPersonalizedAds);
        // The units must be in place before the component starts, because OnInitialized decides by
        // them what to load.
        m_sdk->Initialize(*this);
    }

    // A show that can't be served ends through OnDisplayFailed.
    ShowAdResult ShowAd(const std::string& placement, AdType type) override {
        if (!m_adUnits.contains(type)) return ShowAdResult::UnknownAdUnit;
        if (type == k_banner) m_sdk->SetBannerShown(true);
        if (type == k_rewardedVideo || type == k_interstitial) m_sdk->Show(type, placement);
        // Play waits a frame before it calls back, so the flag is set here before OnHidden or
        // OnDisplayFailed can clear it. Success means only that the show was asked for.
        IsShowingAd = true;
        return ShowAdResult::Success;
    }
    bool HideAd(AdType type) override {
        // Only a banner can be taken away; full screen adverts end through OnHidden.
        if (type != k_banner || !m_adUnits.contains(k_banner)) return false;
        m_sdk->SetBannerShown(false);
        IsShowingAd = false;
        return true;
    }

    bool IsAdTypeAvailable(AdType type) const override {
        if (!m_adUnits.contains(type)) {
            Debug::LogError("Unable to get AdUnit for ad type {0}", type);
            return false;
        }
        // These need a loaded advert, while a banner counts as available as soon as it has a unit.
        if (type == k_rewardedVideo || type == k_interstitial) return m_sdk->IsReady(type);
        if (type != k_banner) Debug::LogError("Unhandled ad type {0}", type);
        return type == k_banner;
    }
    bool IsAdZoneAvailable(const std::string& placement) const override {
        const auto zone = std::ranges::find(m_adZones, placement, &AdZone::m_placementName);
        return zone != m_adZones.end() && zone->IsValid() && IsAdTypeAvailable(zone->m_adType);
    }
    // An interstitial is passed over without an error, since it is loaded at the start, after each
    // show and after each failure anyway.
    void CacheAd(AdType type) override {
        if (type == k_rewardedVideo)
            Load(type);
        else if (type != k_interstitial)
            Debug::LogError("Unhandled ad type ${0}", type);
    }

    void SetGDPRConsent(GDPRConsent consent) override {
        m_sdk->HasUserConsent = consent == GDPRConsent::Given;
    }
    // One bool can't tell a refusal from no answer, so NotGiven reads back as Unknown.
    GDPRConsent GetGDPRConsent() const override {
        return m_sdk->HasUserConsent ? GDPRConsent::Given : GDPRConsent::Unknown;
    }
    // This and SetGDPRConsent write the same flag, so the later call decides.
    void OptOutOfPersonalizedAds(bool optOut) override { m_sdk->HasUserConsent = !optOut; }
    void SetDoNotSellData(bool value) override { m_sdk->DoNotSell = value; }
    void SetUserId(const std::string& id) override { m_sdk->UserId = id; }

    void CreateBannerAd(const AdZone& zone, bool isAdaptive) override {
        using enum VantorAds::BannerPosition;
        // In density-independent units: a display of 2272 x 1280 pixels has density 2 and becomes
        // 1136 x 640. BottomCenterShort then passes x = 568 and y = 640 - 50 = 590.
        const Vector2 screen = Display::Size() / HouseAdverts::ScreenDensity();
        if (zone.m_bannerPosition == TopCenterShort)
            CreateCustomBannerAd(zone, isAdaptive, screen.x / 2, 0);
        else if (zone.m_bannerPosition == BottomCenterShort)
            CreateCustomBannerAd(zone, isAdaptive, screen.x / 2, screen.y - HouseAdverts::kBannerSize.y);
        else if (CanHaveBanner())
            m_sdk->CreateBanner(zone.m_bannerPosition, isAdaptive);
    }
    // x is the banner's middle and y its top: with x = 568 the left edge is at 568 - 160 = 408.
    void CreateCustomBannerAd(const AdZone&, bool isAdaptive, float x, float y) override {
        if (CanHaveBanner()) m_sdk->CreateBanner({x - HouseAdverts::kBannerSize.x / 2, y}, isAdaptive);
    }
    void DestroyBannerAd() override { m_sdk->DestroyBanner(); }

private:
    static constexpr int k_loadRetriesUntilError = 4, kLongestBackOffExponent = 6;

    bool CanHaveBanner() const { return m_adUnits.contains(k_banner) && !VantorCore::IsDeviceTablet(); }

    void OnInitialized() override {
        for (const AdType type : {k_interstitial, k_rewardedVideo})
            if (m_adUnits.contains(type)) Load(type);
    }

    void Load(AdType type) {
        if (m_adUnits.contains(type))
            m_sdk->Load(type);
        else
            Debug::LogError("Failed to load an Rewarded Video ad. The Ad unit hasn't been set.");
    }

    // A success starts the count afresh, so the next failure waits 2 seconds again.
    void OnLoaded(AdType type) override {
        m_retryAttempts[type] = 0;
        VantorAds::AdAvailabilityChanged(type, true);
    }

    void OnLoadFailed(AdType type, const VantorAds::ErrorDescription& error) override {
        const int attempt = ++m_retryAttempts[type];
        // The pauses last 2, 4, 8, 16, 32 and 64 seconds, then 64 each time for as long as loads
        // fail.
        m_sdk->Start(RetryRequest(type, 1 << std::min(attempt, kLongestBackOffExponent)));
        if (type != k_rewardedVideo) return;
        Debug::Log("Rewarded ad failed to load with error code: {0}", error.ErrorName);
        // Equality gives one report for a row of failures: at the fourth, after pauses of 2 + 4 +
        // 8 = 14 seconds.
        if (attempt == k_loadRetriesUntilError) HandleError(error);
        VantorAds::AdAvailabilityChanged(type, false);
    }

    Routine RetryRequest(AdType type, int seconds) {
        co_await Seconds(seconds);
        Load(type);
    }

    // The flag falls before the error goes out, so that whoever hears of it sees no advert as
    // showing.
    void OnDisplayFailed(AdType type, const VantorAds::ErrorDescription& error) override {
        IsShowingAd = false;
        HandleError(error);
        Load(type);
    }

    void OnRewardReceived(const std::string& placement, int32_t amount) override {
        VantorAds::IncentivePerformed(placement, amount);
    }

    // Play has used up the advert, hence the new load. A reward has already been told by now.
    void OnHidden(AdType type) override {
        IsShowingAd = false;
        VantorAds::AdClosed();
        if (type == k_interstitial) VantorAds::InterstitialClosed();
        Load(type);
    }

    void OnRevenuePaid(VantorAds::RevenueInfo revenue) override {
        // The unit's id is filled in here from m_adUnits. The closure holds a copy, since the
        // parameter may be gone when it runs.
        revenue.AdUnitIdentifier = m_adUnits[revenue.AdType];
        VantorCore::ExecuteOnMainThread([revenue] { VantorAds::RevenuePaid(revenue); });
    }

    static void HandleError(const VantorAds::ErrorDescription& error) {
        Debug::LogError("VantorAds :: Failed to show an Ad. Error {0}", error.ErrorName);
        VantorAds::ErrorOccured(ShowAdResult::AdProviderError, error);
    }

    const Ref<HouseAdverts> m_sdk;
    std::vector<AdZone> m_adZones;
    std::map<AdType, std::string> m_adUnits;
    std::map<AdType, int> m_retryAttempts;  // failed loads in a row
};

// ---------------------------------------------------------------- for tools

// Names the advert that would have played.
class MockAd : public Component {
    REGISTERED(MockAd)
public:
    void Show(VantorAds::AdType type, const std::string& placement) {
        SetText(m_adType, NameOf(type));
        SetText(m_placementName, placement);
        GetNode()->SetActive(true);
    }
    void Hide() { GetNode()->SetActive(false); }

private:
    Ref<Label> m_adType, m_placementName;
};
DESCRIBE(MockAd, Component) {
    FIELDS(m_adType, m_placementName);
    OPERATIONS(Hide);
}

// Everything is available, and every advert is over at once.
class EditorStrategy : public IAdProviderStrategy {
public:
    // The dialog is kept across scenes, so a change of scene doesn't remove it and the strategy
    // has to.
    ~EditorStrategy() override {
        if (m_adDialog) Destroy(m_adDialog->GetNode());
    }

    void Initialize(const VantorAds::Configuration& configuration) override {
        m_adZones = configuration.AdZones;
        if (m_adZones.empty()) Debug::LogError("No Adzones have been setup.");
        for (const AdType type : {k_rewardedVideo, k_interstitial, k_banner, k_offerWall})
            VantorAds::AdAvailabilityChanged(type, true);
        m_adDialog = InstantiateAs<MockAd>("MockAd");
        m_adDialog->GetNode()->KeepAcrossScenes();
        m_adDialog->Hide();
    }

    ShowAdResult ShowAd(const std::string& placement, AdType type) override {
        if (type == k_banner) return ShowAdResult::Success;
        // An empty placement takes the first zone of the type. A show that finds no zone still
        // gets its dialog and events.
        const auto zone = std::ranges::find_if(m_adZones, [&](const AdZone& other) {
            return other.m_adType == type && (placement.empty() || other.m_placementName == placement);
        });
        const bool hasZone = zone != m_adZones.end() && zone->IsValid();
        if (!hasZone) Debug::LogWarning("VantorAds[Editor] - No ad zones set up for the type or placement.");
        m_adDialog->Show(type, hasZone ? zone->m_placementName : "None");

        // The events go out while the dialog is still up. This strategy leaves IsShowingAd false,
        // so ShowAdAsync doesn't wait for the dialog to close. Listeners can't count on one order:
        // here AdClosed comes before the reward, with MaxAdsStrategy after it.
        VantorAds::AdClosed();
        if (type == k_rewardedVideo)
            VantorAds::IncentivePerformed(hasZone ? zone->m_rewardCurrency : "", 100);
        if (type == k_interstitial) VantorAds::InterstitialClosed();
        return ShowAdResult::Success;
    }
    bool HideAd(AdType type) override {
        if (type != k_banner) m_adDialog->Hide();
        return true;
    }
    bool IsAdTypeAvailable(AdType) const override { return true; }
    bool IsAdZoneAvailable(const std::string&) const override { return true; }

    // Kept as given, so NotGiven reads back as itself here.
    void SetGDPRConsent(GDPRConsent consent) override { m_gdrpDecision = consent; }
    GDPRConsent GetGDPRConsent() const override { return m_gdrpDecision; }
    void SetDoNotSellData(bool flag) override { Debug::Log("Do not sell data: {0}", flag); }
    void SetAgeRestricted(bool flag) override { Debug::Log("Age restricted: {0}", flag); }
    void OptOutOfPersonalizedAds(bool flag) override {
        Debug::Log("Opting out of personalized ads: {0}", flag);
    }

private:
    Ref<MockAd> m_adDialog;
    std::vector<AdZone> m_adZones;
    GDPRConsent m_gdrpDecision = GDPRConsent::Unknown;
};

}  // namespace

std::unique_ptr<IAdProviderStrategy> MakeMaxAdsStrategy(VantorAds& facade) {
    return std::make_unique<MaxAdsStrategy>(facade);
}
std::unique_ptr<IAdProviderStrategy> MakeEditorStrategy() { return std::make_unique<EditorStrategy>(); }

}  // namespace torvex::game
