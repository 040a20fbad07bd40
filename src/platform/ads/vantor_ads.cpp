/*
 * Gives the game one place to show, load and hide adverts, and passes the calls on to the strategy
 * that Initialize chose. Calls that come earlier reach a strategy that does nothing, so callers
 * need no check of their own. Zones are looked up here by placement or index, and a show that is
 * refused goes out as ErrorOccured. Once the strategy runs, changes of privacy modes and of the
 * user's id flow into it through two callbacks. BannerObject drives a screen's banner through the
 * same facade, and PrivacyConsentComponent counts sessions before it may ask for consent.
 */
#include "platform/ads/vantor_ads.h"

#include "engine/app/display.h"
#include "engine/uikit/rectangle.h"
#include "platform/ads/ad_strategies.h"
#include "platform/ads/house_adverts.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/user_details.h"

namespace torvex::game {

DESCRIBE_VALUE(VantorAds::AdZone) {
    FIELDS(m_name, m_adType, m_placementName, m_rewardCurrency, m_rewardMessage, m_rewardConfirm,
           m_bannerPosition);
}
DESCRIBE_VALUE(VantorAds::AdUnit) { FIELDS(UnitId, AdType); }
DESCRIBE(VantorAds, Component) { FIELDS(m_adZones, m_adUnits, m_appKey); }

std::string VantorAds::ErrorDescription::ToString() const {
    return Format(
        "Error Code {0}\nError Name {1}\nDescription {2}\nNetworkName {3}\nNetworkPlacement {4}\nPlacement "
        "{5}\nCreativeId {6}\n",
        ErrorCode, ErrorName, Description, NetworkName, NetworkPlacement, Placement, CreativeId);
}

// Defined here, where ad_strategies.h is included, since destroying the provider needs the
// complete IAdProviderStrategy.
VantorAds::VantorAds() = default;
VantorAds::~VantorAds() = default;

void VantorAds::Initialize(bool optOutOfPersonalizedAds, bool useDefaultImpl) {
    // The provider is chosen once; later calls change nothing, not even the opt-out.
    if (m_adProvider) return;
    // In the editor useDefaultImpl makes no difference. Elsewhere it picks the strategy without
    // adverts.
    if (VantorCore::IsDeviceEditor())
        m_adProvider = MakeEditorStrategy();
    else
        m_adProvider = useDefaultImpl ? std::make_unique<NoAdProviderStrategy>() : MakeMaxAdsStrategy(*this);
    m_adProvider->Initialize({m_appKey, m_adZones, m_adUnits, optOutOfPersonalizedAds});

    // This follows the provider's start, because OnProcessConsent hands the modes to the provider.
    GetNode()->Add<PrivacyConsent>()->Follow(AdsDataProcessors::GetDPSNames(), this,
                                             &VantorAds::OnProcessConsent);
    const Ref<UserDetails> userDetails = GetNode()->Add<UserDetails>();
    // An id that is already there is passed on now, later ones through the event.
    if (userDetails->HasUserId()) SetUserId(userDetails->UserId());
    userDetails->OnUserIdUpdated.Add(this, &VantorAds::SetUserId);
}

IAdProviderStrategy& VantorAds::Provider() const {
    static NoAdProviderStrategy none;
    if (m_adProvider) return *m_adProvider;
    // One warning is enough: ShowAdAsync, for one, comes through here in every frame that it
    // waits.
    if (!std::exchange(m_hasWarned, true))
        Debug::LogWarning("VantorAds is used before Initialize, and does nothing.");
    return none;
}

bool VantorAds::IsShowingAd() { return HasInitialized() && Get()->m_adProvider->IsShowingAd; }

void VantorAds::OnAppPause(bool isPaused) {
    // A pause may come before Initialize; going round Provider avoids its warning.
    if (m_adProvider) m_adProvider->OnPauseChanged(isPaused);
}

// ---------------------------------------------------------------- showing

bool VantorAds::ShowAd(AdType type, const Placement& placement) {
    const auto zone = std::ranges::find(m_adZones, OrEmpty(placement), &AdZone::m_placementName);
    // Without a placement just the type counts. With one, a rewarded placement asked for as an
    // interstitial ends as ZoneNotCorrect, and the provider isn't called.
    const bool fits = !placement || (zone != m_adZones.end() && zone->IsValid() && zone->m_adType == type);
    const ShowAdResult result =
        fits ? Provider().ShowAd(OrEmpty(placement), type) : ShowAdResult::ZoneNotCorrect;
    if (result == ShowAdResult::Success) return true;

    // Before Initialize no error event goes out; the caller just gets false.
    if (m_adProvider)
        ErrorOccured(result,
                     {static_cast<int32_t>(result), NameOf(result),
                      Format("VantorAds encountered an error while attempting to show an ad. Check the "
                             "placement ({0}) and type ({1}) are configured correctly.",
                             OrEmpty(placement), type)});
    return false;
}

bool VantorAds::ShowAd(int adZoneIndex) {
    const AdZone* zone = ZoneAt(adZoneIndex);
    return zone && ShowAd(zone->m_adType, zone->m_placementName);
}

void VantorAds::ShowAd(const std::string& placement, double timeoutSeconds, Callback adDisplayed,
                       Callback complete, Callback error) {
    Start(ShowAdAsync(placement, timeoutSeconds, std::move(adDisplayed), std::move(complete),
                      std::move(error)));
}

// The arguments are taken by value, because the routine may run on after its caller's are gone.
// Either error is called, or adDisplayed and then complete.
Routine VantorAds::ShowAdAsync(std::string placement, double timeoutSeconds, Callback adDisplayed,
                               Callback complete, Callback error) {
    for (double elapsed = 0; !IsAdZoneAvailable(placement) && elapsed < timeoutSeconds;
         elapsed += Clock::Step()) {
        Debug::Log(Topic::VantorAds, "Waiting for Ad to load. Time remaining: {0}", elapsed);
        co_await NextFrame();
    }
    // The wait ends on either condition, so availability is asked again to tell a timeout from a
    // loaded advert.
    if (!IsAdZoneAvailable(placement) || !ShowRewardedVideo(placement)) {
        if (error) error();
        co_return;
    }
    if (adDisplayed) adDisplayed();
    while (IsShowingAd()) co_await NextFrame();
    // Reached whenever IsShowingAd falls, also after OnDisplayFailed. It says nothing of a reward,
    // which comes through IncentivePerformed.
    if (complete) complete();
}

// ---------------------------------------------------------------- loading

const VantorAds::AdZone* VantorAds::ZoneAt(int index) const {
    // Both named indices mean the first zone. An index out of range or an invalid zone gives null,
    // without a warning. The pointer leads into m_adZones and holds only while that list is
    // unchanged.
    if (index == k_nDefaultAdZone || index == k_nCurrentAdZone) index = 0;
    return index >= 0 && index < std::ssize(m_adZones) && m_adZones[index].IsValid() ? &m_adZones[index]
                                                                                     : nullptr;
}

const VantorAds::AdZone* VantorAds::GetAdInfo(const std::string& placementName) const {
    const auto zone = std::ranges::find(m_adZones, placementName, &AdZone::m_placementName);
    if (zone != m_adZones.end() && zone->IsValid()) return &*zone;
    Debug::LogWarning("Unable to get info for adzone {0}. Ensure that the adzone exists.", placementName);
    return nullptr;
}

void VantorAds::TryCacheAd(AdType type) { Provider().CacheAd(type); }
void VantorAds::CacheAd(int adZoneIndex) {
    if (const AdZone* zone = ZoneAt(adZoneIndex)) TryCacheAd(zone->m_adType);
}
void VantorAds::CachePlacement(const std::string& placement) {
    if (const AdZone* zone = GetAdInfo(placement)) TryCacheAd(zone->m_adType);
}

bool VantorAds::IsAdTypeAvailable(AdType type) const { return Provider().IsAdTypeAvailable(type); }
bool VantorAds::IsAdZoneAvailable(const std::string& placementName) const {
    return Provider().IsAdZoneAvailable(placementName);
}
bool VantorAds::IsAdCached(int adZoneIndex) const {
    const AdZone* zone = ZoneAt(adZoneIndex);
    return zone && IsAdTypeAvailable(zone->m_adType);
}

// ---------------------------------------------------------------- the banner

void VantorAds::CreateBanner(const AdZone* zone, bool isAdaptive) {
    if (zone) Provider().CreateBannerAd(*zone, isAdaptive);
}
void VantorAds::CreateCustomBannerAd(const AdZone* zone, bool isAdaptive, float x, float y) {
    if (zone) Provider().CreateCustomBannerAd(*zone, isAdaptive, x, y);
}
void VantorAds::HideBanner() { Provider().HideAd(AdType::k_banner); }
void VantorAds::DestroyBanner() { Provider().DestroyBannerAd(); }

// ---------------------------------------------------------------- consent

void VantorAds::SetGDPRConsent(GDPRConsent consent) { Provider().SetGDPRConsent(consent); }
VantorAds::GDPRConsent VantorAds::GetGDPRConsent() const { return Provider().GetGDPRConsent(); }
void VantorAds::OptOutOfPersonalizedAds(bool optOut) { Provider().OptOutOfPersonalizedAds(optOut); }
void VantorAds::SetUserId(const std::string& id) { Provider().SetUserId(id); }

namespace {

// One mode that is on for any network holds for all adverts, whatever is told later of the others.
bool IsOn(std::initializer_list<PrivacyConsent::ConsentTypes> modes) {
    for (const std::string& network : AdsDataProcessors::GetDPSNames())
        for (const PrivacyConsent::DPSState& state : PrivacyConsent::GetStatusesForDps(network))
            if (state.Allow && std::ranges::count(modes, state.Consent) > 0) return true;
    return false;
}

}  // namespace

void VantorAds::OnProcessConsent(const std::string& dpsName, PrivacyConsent::ConsentTypes consentType,
                                 bool enable) {
    using Mode = PrivacyConsent::ConsentTypes;
    if (std::ranges::count(AdsDataProcessors::GetDPSNames(), dpsName) == 0) return;
    Debug::Log("VantorAds Privacy settings: Service {0} // {1} // Enabled {2}", dpsName, consentType, enable);

    IAdProviderStrategy& provider = Provider();
    // A mode that is on restricts. enable speaks for the mode at hand alone, so a flag that the
    // mode has no bearing on may be true as well, such as isChild for GDPR; the cases below don't
    // pass those on. If GDPR goes off for one network but is on for another, enable is false, IsOn
    // gives true, and consent stays NotGiven.
    const bool isChild = enable || IsOn({Mode::COPPA, Mode::FullPrivacy});
    const bool isSaleForbidden = enable || IsOn({Mode::CCPA, Mode::NoTracking, Mode::FullPrivacy});
    const bool isUntracked = enable || IsOn({Mode::NoTracking, Mode::FullPrivacy});
    const bool isDenied = isUntracked || IsOn({Mode::GDPR});
    const GDPRConsent consent = isDenied ? GDPRConsent::NotGiven : GDPRConsent::Given;
    switch (consentType) {
        case Mode::GDPR: return provider.SetGDPRConsent(consent);
        case Mode::COPPA: return provider.SetAgeRestricted(isChild);
        case Mode::CCPA: return provider.SetDoNotSellData(isSaleForbidden);
        case Mode::NoTracking:
            provider.SetGDPRConsent(consent);
            provider.SetDoNotSellData(isSaleForbidden);
            return provider.OptOutOfPersonalizedAds(isUntracked);
        default:
            // FullPrivacy lands here and restricts all four. Consent goes last: in MaxAdsStrategy
            // it overwrites the flag that the opt-out has just written, so GDPR that is on for
            // some network still counts.
            provider.SetAgeRestricted(isChild);
            provider.OptOutOfPersonalizedAds(isUntracked);
            provider.SetDoNotSellData(isSaleForbidden);
            provider.SetGDPRConsent(consent);
    }
}

// ---------------------------------------------------------------- a screen's banner

DESCRIBE(BannerObject, Component) { FIELDS(m_placementName); }

void BannerObject::OnScreenOpened() {
    if (!VantorAds::HasInitialized())
        Debug::LogError("BannerObject :: Vantor Ads does not exist, unable to create banner");
    else if (const VantorAds::AdZone* zone = VantorAds::Get()->GetAdInfo(m_placementName))
        m_adZone = *zone;
    // The banner may be shown before it is created: HouseAdverts remembers the wish and applies it
    // to the new node.
    ShowBanner();
}

void BannerObject::CreateBannerFixedPositions(bool isAdaptive) {
    if (m_adZone && VantorAds::HasInitialized()) VantorAds::Get()->CreateBanner(&*m_adZone, isAdaptive);
}

void BannerObject::CreateCustomBannerAd(bool isAdaptive) {
    const Ref<Rectangle> area = Find<Rectangle>();
    if (!m_adZone || !area || !VantorAds::HasInitialized()) return;
    // From canvas units to pixels to density-independent units: on 2840 x 1280 pixels x = 568
    // becomes 568 * 2.5 = 1420 pixels and, at density 2, 710, the middle of a width of 1420. abs
    // drops the sign, so the point counts as a distance from the top left.
    const Vector2 point = glm::abs(area->position) * Display::Size() / HouseAdverts::kCanvasSize /
                          HouseAdverts::ScreenDensity();
    VantorAds::Get()->CreateCustomBannerAd(&*m_adZone, isAdaptive, point.x, point.y);
}

void BannerObject::ShowBanner() {
    if (!VantorAds::HasInitialized() || !VantorCore::IsInternetAvailable()) return;
    // Set first, since ShowForPopup does nothing without it. With no internet it stays as it was.
    m_isShowBannerCalled = true;
    ShowForPopup();
}

void BannerObject::HideBanner() {
    if (VantorAds::HasInitialized()) VantorAds::Get()->HideBanner();
    m_isShowBannerCalled = false;
}

void BannerObject::DestroyBanner() {
    if (VantorAds::HasInitialized()) VantorAds::Get()->DestroyBanner();
    m_isShowBannerCalled = false;
}

void BannerObject::HideForPopup() {
    // The flag is left on, so that ShowForPopup can bring the banner back.
    if (m_isShowBannerCalled && VantorAds::HasInitialized()) VantorAds::Get()->HideBanner();
}

// A player without adverts would otherwise be told of an error on every visit.
void BannerObject::ShowForPopup() {
    if (m_isShowBannerCalled && VantorAds::HasInitialized() &&
        VantorAds::Get()->IsAdTypeAvailable(VantorAds::AdType::k_banner))
        VantorAds::Get()->ShowBanner();
}

DESCRIBE(PrivacyConsentComponent, Component) { FIELDS(SessionUntilConsentPrompt); }

void PrivacyConsentComponent::OnCreate() {
    // The first session is number 1. The count is stored before the question, so a session counts
    // even if the question stays unanswered.
    m_currentSession = VantorPlayerPrefs::GetInt(k_numSessionsKey, 0) + 1;
    VantorPlayerPrefs::SetInt(k_numSessionsKey, m_currentSession);
    if (CanAskForConsent()) AskForConsent();
}

}  // namespace torvex::game
