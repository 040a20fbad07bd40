/*
 * Drives the advert service from buttons and shows on labels and in the log what it answers.
 * OnCreate creates the service, subscribes to its signals and then fills the labels and dropdowns
 * from its state and its zones. Buttons for a placement look up the dropdown's index in the list
 * of names it was filled from. The banner buttons share m_isShowingBannerAds, which decides
 * whether a press shows or hides.
 */
#include "tools/platform/ads_tester.h"

#include "engine/devgui/pages.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {
namespace {

std::string ChosenOf(const Ref<Dropdown>& dropdown, const std::vector<std::string>& names) {
    // A negative choice turns into a huge size_t, so the one comparison below catches it as well
    // as an empty list.
    const auto index = static_cast<size_t>(dropdown->Chosen());
    return index < names.size() ? names[index] : "";
}

}  // namespace

DESCRIBE(AdsTester, Component) {
    FIELDS(m_interstitialAdZone, m_rewardedVideoAdZone, m_gdprOptions, m_interstitalAvailableText,
           m_rewardedVideoAvailableText, m_trackingButtonText, m_optOutPersonalized);
    OPERATIONS(ShowRewardedVideoForPlacement, ShowRewardedVideo, ShowInterstitialForPlacement,
               ShowInterstitial, CacheInterstitial, ShowBannerAd);
    OPERATIONS(ShowBannerTop, ShowBannerBottom, OpenDebugger, OnGDPRValueChanged, OnTrackingButtonPressed);
}

void AdsTester::OnCreate() {
    VantorCore::Create();
    // SetupUI reads availability and zones from m_vantorAds, so the adverts have to be set up
    // first.
    SetupAds();
    SetupUI();
}

void AdsTester::SetupAds() {
    m_vantorAds = VantorAds::Create();
    m_vantorAds->Initialize(m_optOutPersonalized, false);
    // The handlers are added after Initialize. What became available before that is asked for
    // directly in SetupUI.
    VantorAds::AdClosed.Add(this, &AdsTester::OnAdClosed);
    VantorAds::ErrorOccured.Add(this, &AdsTester::OnErrorOccured);
    VantorAds::AdAvailabilityChanged.Add(this, &AdsTester::OnAdStateChanged);
    VantorAds::IncentivePerformed.Add(this, &AdsTester::OnIncentivePerformed);
    VantorAds::InterstitialClosed.Add(this, &AdsTester::OnInterstitialClosed);
    VantorAds::RevenuePaid.Add(this, &AdsTester::OnRevenuePaid);

    // Held by reference, since CreateBanner gets the address of a zone in this list and not of a
    // copy. Only the first banner zone gets a banner here.
    const auto& zones = m_vantorAds->m_adZones;
    const auto banner = std::ranges::find(zones, AdType::k_banner, &VantorAds::AdZone::m_adType);
    if (banner != zones.end()) m_vantorAds->CreateBanner(&*banner, false);
}

void AdsTester::SetupUI() {
    // The signal's own handler writes the first values, so the labels read the same from the
    // start.
    OnAdStateChanged(AdType::k_interstitial, m_vantorAds->IsInterstitialAvailable());
    OnAdStateChanged(AdType::k_rewardedVideo, m_vantorAds->IsRewardedVideoAvailable());
    for (const VantorAds::AdZone& zone : m_vantorAds->m_adZones) {
        if (zone.m_adType == AdType::k_rewardedVideo) m_rewardedVideoZones.push_back(zone.m_name);
        if (zone.m_adType == AdType::k_interstitial) m_interstitialZones.push_back(zone.m_name);
    }
    m_rewardedVideoAdZone->SetOptions(m_rewardedVideoZones);
    m_interstitialAdZone->SetOptions(m_interstitialZones);

    // The options follow the order of the enum's members. OnGDPRValueChanged casts the number
    // straight back, so that order has to agree with their values.
    std::vector<std::string> answers;
    for (const auto& member : DescribeEnum(VantorAds::GDPRConsent::Unknown).Members())
        answers.emplace_back(member.first);
    m_gdprOptions->SetOptions(std::move(answers));
}

// ---------------------------------------------------------------- buttons

void AdsTester::ShowRewardedVideoForPlacement() {
    Debug::Log("Attempting to show an ad");
    m_vantorAds->ShowAd(
        ChosenOf(m_rewardedVideoAdZone, m_rewardedVideoZones), 10, [] { Debug::Log("Ad Shown!"); },
        [] { Debug::Log("Ad Complete!"); }, [] { Debug::LogError("Error"); });
}

void AdsTester::ShowInterstitialForPlacement() {
    m_vantorAds->ShowInterstitial(ChosenOf(m_interstitialAdZone, m_interstitialZones));
}

void AdsTester::ShowBannerAd() {
    // The exchange gives the old state and stores the opposite: if it was true, the banner is
    // hidden and the flag is now false.
    if (std::exchange(m_isShowingBannerAds, !m_isShowingBannerAds))
        m_vantorAds->HideBanner();
    else
        m_vantorAds->ShowBanner();
}

void AdsTester::ShowBannerTop() { ShowBannerAt(VantorAds::BannerPosition::TopCenterShort, true); }
void AdsTester::ShowBannerBottom() { ShowBannerAt(VantorAds::BannerPosition::BottomCenterShort, false); }

// One that is there already goes on and off; one from elsewhere is made anew.
void AdsTester::ShowBannerAt(VantorAds::BannerPosition position, bool isLogged) {
    const auto log = [&](const std::string& text) {
        if (isLogged) Debug::Log("{0}", text);
    };
    // With one banner zone at the bottom, pressing Top takes the lower path: the banner is
    // destroyed and made again at the top. Pressing Top again finds the positions equal and merely
    // hides it.
    for (VantorAds::AdZone& zone : m_vantorAds->m_adZones) {
        if (zone.m_adType != AdType::k_banner) continue;
        if (zone.m_bannerPosition == position) {
            // Both lines tell the state before ShowBannerAd flips it, so "false" goes with "Show
            // Banner".
            log(Format("Banner showing? : {0}", m_isShowingBannerAds));
            log(m_isShowingBannerAds ? "Hide Banner" : "Show Banner");
            ShowBannerAd();
            continue;
        }
        if (m_isShowingBannerAds) m_vantorAds->HideBanner();
        m_vantorAds->DestroyBanner();
        // Set before CreateBanner, which is given this zone. The zone itself is changed, not a
        // copy, so the next press compares with the new place.
        zone.m_bannerPosition = position;
        m_vantorAds->CreateBanner(&zone, false);
        log("Show Banner on Create");
        m_vantorAds->ShowBanner();
        // Assigned rather than flipped, as the banner is now shown whatever the flag was before.
        m_isShowingBannerAds = true;
    }
}

void AdsTester::OpenDebugger() { DeveloperPanel::Open("House adverts"); }

void AdsTester::OnGDPRValueChanged(int32_t consentValue) {
    m_vantorAds->SetGDPRConsent(static_cast<VantorAds::GDPRConsent>(consentValue));
}

void AdsTester::OnTrackingButtonPressed() {
    // Flipped first, so the label offers the way back: after opting out it reads "Opt In
    // Personalized Ads".
    m_optOutPersonalized = !m_optOutPersonalized;
    SetText(m_trackingButtonText,
            m_optOutPersonalized ? "Opt In Personalized Ads" : "Opt Out Personalized Ads");
    m_vantorAds->OptOutOfPersonalizedAds(m_optOutPersonalized);
}

// ---------------------------------------------------------------- what comes back

void AdsTester::OnAdClosed() { Debug::Log("Ads: Ad closed."); }
void AdsTester::OnInterstitialClosed() { Debug::Log("Ads: Interstitial ad closed."); }

void AdsTester::OnIncentivePerformed(const std::string& reward, int32_t amount) {
    Debug::Log("Ads: Incentive performed. Rewarded: {0} {1}", amount, reward);
}

void AdsTester::OnErrorOccured(VantorAds::ShowAdResult error,
                               const VantorAds::ErrorDescription& description) {
    Debug::LogError("[VPTestApp::Ads] Error: Show Result {0}\n{1}", std::string(NameOf(error)),
                    description.ToString());
}

// Called by SetupUI as well as by the signal. Banners have no label here, so a change of theirs
// shows nothing.
void AdsTester::OnAdStateChanged(AdType adType, bool isAvailable) {
    const std::string text = isAvailable ? "True" : "False";
    if (adType == AdType::k_rewardedVideo) SetText(m_rewardedVideoAvailableText, text);
    if (adType == AdType::k_interstitial) SetText(m_interstitalAvailableText, text);
}

void AdsTester::OnRevenuePaid(const VantorAds::RevenueInfo& revenue) {
    Debug::Log("Revenue received. Placement: ${0}, network ${1}, revenue ${2}", revenue.Placement,
               revenue.NetworkName, revenue.Revenue);
}

}  // namespace torvex::game
