/*
 * Keeps the latest advert data for each reward type, works out the wait until the next advert, and
 * runs the showing of one from start to reward. PlayAdForReward notes the wanted reward and stops
 * the music; the callbacks of VantorAds then report the reward, the closing or an error. An earned
 * reward is not granted here but announced by an event at the end of the frame. The matching
 * completion event brings new advert data back and clears the wanted reward.
 */
#include "game/events/rewarded_ads_manager.h"

#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/navigation.h"
#include "game/analytics/analytics.h"
#include "game/audio/audio_manager.h"
#include "game/main/game.h"
#include "game/popups/message_popup_data.h"

namespace torvex::game {

DESCRIBE(RewardedAdsManager, EventSubscriber) {}

void RewardedAdsManager::Subscribe() {
    using enum GameEventCode;
    SubscribeTo(Network_ReceivedRewardedAd, [this](const Value& payload) { Receive(payload); });
    for (const GameEventCode code :
         {Network_PVGTicketAdCompleted, Network_PVGRematchAdCompleted, Network_RaceRematchAdCompleted})
        SubscribeTo(code, [this](const Value& payload) {
            // The completion events carry advert data as well, so the wait for the next advert is
            // renewed before the wanted reward is cleared.
            Receive(payload);
            m_requestedReward = RewardType::None;
        });
    VantorAds::IncentivePerformed.Add(this, &RewardedAdsManager::OnIncentivePerformed);
    VantorAds::AdClosed.Add(this, &RewardedAdsManager::OnAdClosed);
    VantorAds::ErrorOccured.Add(this, &RewardedAdsManager::OnErrorOccurred);
    VantorAds::RevenuePaid.Add(this, &RewardedAdsManager::OnRevenuePaid);
}

// Whoever is too young to consent to tracking has not consented.
void RewardedAdsManager::InitializeVantorAds() {
    const Ref<ConsentManager> consent = ConsentManager::Create();
    const bool hasConsented = consent->CanConsentToCmp && !Game::TargetedAdsDeclined();
    const Ref<VantorAds> ads = VantorAds::Create();
    ads->Initialize(Game::TargetedAdsDeclined(), consent->IsAgeRestricted);
    ads->SetGDPRConsent(hasConsented ? VantorAds::GDPRConsent::Given : VantorAds::GDPRConsent::NotGiven);
}

void RewardedAdsManager::Receive(const Value& payload) {
    const Shared<TypedRewardedAd> typed = payload.If<Shared<TypedRewardedAd>>().value_or(nullptr);
    // The event goes out only when an advert of that type was already known and has been replaced.
    // The first one for a type is stored silently.
    if (typed && !m_ads.insert_or_assign(typed->type, typed->ad).second)
        EventRouter::Route(GameEventCode::RewardedAd_RewardedAdChanged, typed);
}

Duration RewardedAdsManager::CalculateTimeUntilNextAd(RewardType type, DateTime now) const {
    const auto found = m_ads.find(type);
    const Shared<RewardedAd> ad = found == m_ads.end() ? nullptr : found->second;
    if (!ad || !ad->config || !ad->playerdata) return {};
    const AdConfig& config = *ad->config;
    // At the cap the wait runs from the first advert of the period, before it from the last one.
    // With a cap of 3, a capPeriod of 3600 and a cooldown of 60, three adverts since 12:00 leave
    // 20 minutes at 12:40. With only two, the last one 45 seconds ago, 15 seconds are left.
    const bool isCapped = ad->playerdata->numAdsWatched == config.cap;
    const auto& since = isCapped ? ad->playerdata->firstAdWatchedInPeriod : ad->playerdata->lastAdWatched;
    if (!since || (isCapped && config.IsPeriodOver(*since, now))) return {};
    // A wait that has already passed would be negative, so it is raised to zero.
    return std::max(since->AddSeconds(isCapped ? config.capPeriod : config.cooldown) - now, Duration());
}

bool RewardedAdsManager::IsRewardedAdReadyToPlay() const {
    return VantorAds::HasInitialized() && VantorAds::Get()->IsRewardedVideoAvailable();
}

bool RewardedAdsManager::PlayAdForReward(RewardType type) {
    if (!VantorAds::Exists()) return false;
    const Ref<VantorAds> ads = VantorAds::Get();
    // Zones are matched by the name of the reward type, so a zone's m_name must be spelt exactly
    // like it. This check comes before any change of state: a false result leaves the music and
    // the wanted reward alone.
    const auto zone = std::ranges::find(ads->m_adZones, NameOf(type), &VantorAds::AdZone::m_name);
    if (zone == ads->m_adZones.end() || !zone->IsValid()) {
        Debug::LogError("RewardedAdsManager:PlayAdForReward - no ad zone found for reward type: {0}", type);
        return false;
    }

    Analytics::Ads::AdStarted();
    // Must be set before the video is shown, because OnIncentivePerformed turns down a reward that
    // nobody has asked for.
    m_requestedReward = type;
    // Remembers whether there was music to stop, so that RestartMusic does not start any that was
    // off before.
    m_musicStopped = AudioManager::MusicStarted;
    if (m_musicStopped) AudioManager::StopMusic();
    EventRouter::Route(GameEventCode::RewardedAd_RewardedAdStarted);
    ads->ShowRewardedVideo(zone->m_placementName);
    return true;
}

void RewardedAdsManager::OnIncentivePerformed(const std::string&, int32_t) {
    if (m_requestedReward == RewardType::None)
        return Debug::LogError("RewardedAdsManager:OnIncentivePerformed - no rewarded ad was requested!");
    Debug::Log("RewardedAdsManager:OnIncentivePerformed");
    Start(DelayedNetworkClaimReward());
}

Routine RewardedAdsManager::DelayedNetworkClaimReward() {
    using enum GameEventCode;
    co_await EndOfFrame();
    // Read only after the wait, so a reward cleared in the meantime claims nothing.
    switch (m_requestedReward) {
        case RewardType::PVGRematch: EventRouter::Route(Network_ReceivedPVGRematch); break;
        case RewardType::PVGTicket: EventRouter::Route(Network_ReceivedPVGTicket); break;
        case RewardType::Rematch: EventRouter::Route(Network_ReceivedAdRematch); break;
        default: break;  // TODO(rewarded adverts): claim fuel, gold and cash from the backend.
    }
}

void RewardedAdsManager::OnAdClosed() {
    Debug::Log("RewardedAdsManager:OnAdClosed.");
    // The wanted reward stays set here, since the claim may still be waiting for the end of the
    // frame.
    RestartMusic();
    EventRouter::Route(GameEventCode::RewardedAd_RewardedAdFinished);
}

void RewardedAdsManager::OnErrorOccurred(VantorAds::ShowAdResult result,
                                         const VantorAds::ErrorDescription& error) {
    Debug::LogError("RewardedAdsManager:OnErrorOccurred Error {0}. Code: {1} Reason {2}", result,
                    error.ErrorCode, error.Description);
    // Code 204 with the description "No fill" ends the message with "(204 - No fill)"; without a
    // description it is just "(204)".
    const std::string reason = Format(error.Description.empty() ? "\n\n ({0})" : "\n\n ({0} - {1})",
                                      error.ErrorCode, error.Description);
    // Handed to the popup instead of being run here, so the manager may be gone by then. The
    // failure is announced even so; only the music needs the manager.
    const auto rewardedAdFailed = [manager = Ref(this)] {
        if (manager) manager->RestartMusic();
        EventRouter::Route(GameEventCode::RewardedAd_RewardedAdFailed);
    };
    Navigation::OpenPopup(
        PopupNames::MessagePopup,
        Make<MessagePopupData>(Localise(LocalisationKeys::REWARDED_ADS_UNAVAILABLE_MESSAGE) + reason,
                               LocalisationKeys::BUTTON_OK, rewardedAdFailed));
    Analytics::Ads::AdError(NameOf(result), error.ErrorCode, error.Description);
}

void RewardedAdsManager::OnRevenuePaid(const VantorAds::RevenueInfo& revenue) {
    Debug::Log(
        "RewardedAdsManager:OnRevenuePaid. Revenue: {0}, Network: {1}, Placement: {2}, Country Code: {3}",
        revenue.Revenue, revenue.NetworkName, revenue.Placement, revenue.CountryCode);
    Analytics::Ads::AdRevenuePaid(revenue.Revenue, revenue.NetworkName, revenue.Placement,
                                  revenue.CountryCode);
}

void RewardedAdsManager::RestartMusic() {
    // The flag is cleared as it is read, so a second call does not start the music again.
    if (std::exchange(m_musicStopped, false)) AudioManager::StartMusic();
}

}  // namespace torvex::game
