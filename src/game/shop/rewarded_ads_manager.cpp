/*
 * Shows rewarded adverts and turns a watched one into a reward. PlayAdForReward stores the
 * requested kind and stops the music; the advert callback then waits for the end of the frame and
 * calls NetworkClaimReward. Fuel, gold and cash are claimed from the backend, while the rematches
 * and the ticket are handed on by an event. The stored kind links these steps, so it must stay set
 * until the claim has ended or a completion event has come in. Receive keeps the latest advert
 * record of each kind, from which waiting times and caps are read.
 */
#include "game/shop/rewarded_ads_manager.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/navigation.h"
#include "game/audio/audio_manager.h"
#include "game/base/ad_privacy.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "game/data/api/offers.h"
#include "game/data/wire/economy.h"
#include "game/data/wire/prizes.h"
#include "game/player/season_goals.h"
#include "game/popups/message_popup_data.h"
#include "game/popups/rewards_popup_data.h"
#include "game/shop/loot_crates_manager.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {

DESCRIBE(RewardedAdsManager, EventSubscriber) {}

void RewardedAdsManager::Subscribe() {
    using enum GameEventCode;
    // This event is checked strictly and logs a wrong payload, whereas Receive by itself would
    // ignore it silently.
    SubscribeTo(Network_ReceivedRewardedAd, [this](const Value& payload) {
        if (payload.Is<Shared<TypedRewardedAd>>()) return Receive(payload);
        Debug::LogError("RewardedAdsManager:OnReceivedRewardedAd - expected to receive a TypedRewardedAd.");
    });
    // These three end the claims that NetworkClaimReward hands on by event. Claim doesn't run for
    // them, so the requested kind is cleared here instead.
    for (const GameEventCode code :
         {Network_PVGTicketAdCompleted, Network_PVGRematchAdCompleted, Network_RaceRematchAdCompleted})
        SubscribeTo(code, [this](const Value& payload) {
            Receive(payload);
            m_requestedReward = RewardType::None;
        });
    VantorAds::IncentivePerformed.Add(this, &RewardedAdsManager::OnIncentivePerformed);
    VantorAds::AdClosed.Add(this, &RewardedAdsManager::OnAdClosed);
    VantorAds::ErrorOccured.Add(this, &RewardedAdsManager::OnErrorOccurred);
    VantorAds::RevenuePaid.Add(this, &RewardedAdsManager::OnRevenuePaid);
}

// Whoever is too young to consent to tracking, could not be asked, or denies it to a network, has not consented.
void RewardedAdsManager::InitializeVantorAds() {
    const Ref<ConsentManager> consent = ConsentManager::Create();
    if (Game::TargetedAdsDeclined())
        Privacy::EnableLimitTracking(true);  // the consent form may have eased it
    // All three conditions must hold: a player who can consent still counts as not consenting if
    // the form failed to start or targeting is ruled out.
    const bool hasConsented =
        consent->CanConsentToCmp && !consent->CMPFailedToInitialise && !AdPrivacy::IsTargetingRuledOut();
    const Ref<VantorAds> ads = VantorAds::Create();
    ads->Initialize(Game::TargetedAdsDeclined(), consent->IsAgeRestricted);
    ads->SetGDPRConsent(hasConsented ? VantorAds::GDPRConsent::Given : VantorAds::GDPRConsent::NotGiven);
}

void RewardedAdsManager::Receive(const Value& payload) {
    const Shared<TypedRewardedAd> typed = payload.If<Shared<TypedRewardedAd>>().value_or(nullptr);
    // The insertion reports true for a kind seen for the first time, so the change event goes out
    // only when an existing record is replaced. A null payload stops before the map is touched.
    if (typed && !m_ads.insert_or_assign(typed->type, typed->ad).second)
        EventRouter::Route(GameEventCode::RewardedAd_RewardedAdChanged, typed);
}

Shared<RewardedAd> RewardedAdsManager::GetRewaredAdForType(RewardType type) const {
    const auto found = m_ads.find(type);
    // Null can mean an unknown kind or a stored record that is itself null; callers treat both
    // alike.
    return found == m_ads.end() ? nullptr : found->second;
}

Duration RewardedAdsManager::CalculateTimeUntilNextAd(RewardType type, DateTime now) const {
    const Shared<RewardedAd> ad = GetRewaredAdForType(type);
    // Without a record the wait is zero, which reads as "an advert may come now".
    return ad ? ad->UntilNext(now) : Duration();
}

bool RewardedAdsManager::IsRewardedAdReadyToPlay() const {
    return VantorAds::HasInitialized() && VantorAds::Get()->IsRewardedVideoAvailable();
}

bool RewardedAdsManager::HasAdvertsFor(RewardType type) const {
    const Shared<RewardedAd> ad = GetRewaredAdForType(type);
    // Only a known cap below 1 switches a kind off: 0 is off, 1 is on. Without a record or a
    // config the kind counts as on, and age alone decides.
    const bool isOff = ad && ad->config && ad->config->cap < 1;
    return !isOff && !ConsentManager::Create()->IsAgeRestricted;
}

bool RewardedAdsManager::PlayAdForReward(RewardType type) {
    if (!VantorAds::Exists()) return false;
    const Ref<VantorAds> ads = VantorAds::Get();
    // Zones are found by the name of the reward kind, so the configured zone names must match
    // those names exactly.
    const auto zone = std::ranges::find(ads->m_adZones, NameOf(type), &VantorAds::AdZone::m_name);
    if (zone == ads->m_adZones.end() || !zone->IsValid()) {
        Debug::LogError("RewardedAdsManager:PlayAdForReward - no ad zone found for reward type: {0}", type);
        return false;
    }

    Analytics::Ads::AdStarted();
    // Must be set before the video is shown, because OnIncentivePerformed refuses a reward when no
    // kind is stored. It comes after the zone check, so a failed attempt leaves no kind behind.
    m_requestedReward = type;
    // Remembers whether music was playing, so that RestartMusic doesn't start music that was off
    // before the advert.
    m_musicStopped = AudioManager::MusicStarted;
    if (m_musicStopped) AudioManager::StopMusic();
    EventRouter::Route(GameEventCode::RewardedAd_RewardedAdStarted);
    ads->ShowRewardedVideo(zone->m_placementName);
    return true;
}

void RewardedAdsManager::PlayAdIfOnline(RewardType type) {
    if (VantorCore::IsInternetAvailable())
        PlayAdForReward(type);
    else
        ShowMessage(LocalisationKeys::SYSTEN_INTERNET_UNAVAILABLE_MESSAGE);
}

// The reward name and amount from the advert network are ignored; the kind stored by
// PlayAdForReward decides what is claimed.
void RewardedAdsManager::OnIncentivePerformed(const std::string&, int32_t) {
    if (m_requestedReward == RewardType::None)
        return Debug::LogError("RewardedAdsManager:OnIncentivePerformed - no rewarded ad was requested!");
    Debug::Log("RewardedAdsManager:OnIncentivePerformed");
    Start(DelayedNetworkClaimReward());
}

Routine RewardedAdsManager::DelayedNetworkClaimReward() {
    co_await EndOfFrame();
    // The kind is read after the wait, so it must still be set at the end of the frame.
    NetworkClaimReward(m_requestedReward);
}

// Common path of the three backend claims. Each endpoint has its own response type, which must
// carry a rewardedAd; onPaid handles the rest of it.
template <class Endpoint, class OnPaid>
void RewardedAdsManager::Claim(RewardType type, const Endpoint& endpoint, OnPaid onPaid) {
    using enum GoalTypeEnum;
    Request(endpoint, {IsGoalTypeActive({Earn, Hold, AttainCar, OpenCrates})})
        .OnSuccess(this,
                   [this, type, onPaid](auto& response) {
                       // The new record is stored before onPaid runs, so waiting times asked for
                       // from there on already count this advert. The requested kind is cleared
                       // last.
                       Receive(Make<TypedRewardedAd>(type, response.rewardedAd));
                       onPaid(response);
                       m_requestedReward = RewardType::None;
                   })
        .OnFailure(this, [this](const RequestFailure&) { m_requestedReward = RewardType::None; });
}

void RewardedAdsManager::NetworkClaimReward(RewardType type) {
    using enum GameEventCode;
    switch (type) {
        case RewardType::Fuel:
            return Claim(type, Api::FuelForAd, [](const AdFuelResponse& response) {
                // An answer without fuel sends no event and no analytics, though its advert record
                // has already been stored by Claim.
                if (!response.fuel) return;
                EventRouter::Route(Network_ReceivedFuel, response.fuel);
                Analytics::Ads::AdWatched("Fuel", Format("{0}", response.fuel->fuelAdjust), "1");
            });
        case RewardType::Gold:
            return Claim(type, Api::GoldForAd, [](const AdGoldResponse& response) {
                Analytics::Ads::AdWatched("Gold", std::to_string(response.gold), "1");
            });
        case RewardType::Cash:
            // Set before the request, so the context is in place when the cash arrives.
            Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::Ads,
                                          Analytics::CurrencyContextCategory::AdsLadderCash);
            return Claim(type, Api::CashForAd, &ReceiveLadderAdRewards);
        // These three return with the requested kind still set. IsRewardRequested stays true until
        // the matching completion event reaches Subscribe.
        case RewardType::PVGRematch: EventRouter::Route(Network_ReceivedPVGRematch); break;
        case RewardType::PVGTicket: EventRouter::Route(Network_ReceivedPVGTicket); break;
        case RewardType::Rematch: EventRouter::Route(Network_ReceivedAdRematch); break;
        case RewardType::None: break;
    }
}

// Cash leads on to the ladder when the next advert may follow at once. The crate ends the round.
void RewardedAdsManager::ReceiveLadderAdRewards(const AdCashResponse& response) {
    const Shared<LootCratePrizes>& opened = response.lootCratePrizes;
    // Null when no crate was opened, and also when the database doesn't know its id; the analytics
    // below then report cash.
    const auto crate = opened ? LootCratesDatabase::GetLootCrateByGUID(opened->crateGUID()) : nullptr;
    if (!opened) {
        const auto data = Make<RewardsPopupData>();
        data->m_rewards =
            RewardItemData::Items{Make<RewardItemData>(game::RewardType::Cash, response.rewardAmount)};
        // The wait is worked out when the player closes the popup, not when it opens. A cooldown
        // that runs out while he looks at his reward therefore still leads him on to the ladder.
        data->m_closeCallback = [] {
            const Duration wait = Game::RewardedAdsManager()->CalculateTimeUntilNextAd(
                RewardType::Cash, Game::ServerUtcDateTime());
            if (wait == Duration()) Navigation::OpenPopup(PopupNames::RewardedAdsPopup);
        };
        Navigation::OpenPopup(PopupNames::RewardsPopup, data);
    } else if (LootCratesManager::ReceiveLootCrate(opened, response.refunds, true)) {
        LootCrateRewardPopupData::Show(crate->m_type,
                                       LootCratesManager::PrepareReveal(opened->prizes, response.refunds),
                                       response.refunds);
    }

    const Shared<AdProgress> progress = response.rewardedAd ? response.rewardedAd->playerdata : nullptr;
    // Reports the number of adverts watched according to the answer, or "0" when it has no record
    // or no player data.
    Analytics::Ads::AdWatched(
        crate ? "Loot Crate" : "Cash",
        crate ? NameOf(crate->m_type) + " Loot Crate" : std::to_string(response.rewardAmount),
        std::to_string(progress ? progress->numAdsWatched : 0));
}

void RewardedAdsManager::OnAdClosed() {
    Debug::Log("RewardedAdsManager:OnAdClosed.");
    // Closing restarts the music whether or not a reward was earned; the claim runs separately
    // from this.
    RestartMusic();
    EventRouter::Route(GameEventCode::RewardedAd_RewardedAdFinished);
}

void RewardedAdsManager::OnErrorOccurred(VantorAds::ShowAdResult result,
                                         const VantorAds::ErrorDescription& error) {
    Debug::LogError("RewardedAdsManager:OnErrorOccurred Error {0}. Code: {1} Reason {2}", result,
                    error.ErrorCode, error.Description);
    // The reason follows the message after a blank line. Code 3 without a description gives "(3)",
    // and with the description "No fill" it gives "(3 - No fill)".
    const std::string reason = Format(error.Description.empty() ? "\n\n ({0})" : "\n\n ({0} - {1})",
                                      error.ErrorCode, error.Description);
    // Runs when the popup is answered, so the music stays off while the error shows. The manager
    // is tested because it may be gone by then; the failure event goes out either way.
    const auto rewardedAdFailed = [manager = Ref(this)] {
        if (manager) manager->RestartMusic();
        EventRouter::Route(GameEventCode::RewardedAd_RewardedAdFailed);
    };
    Navigation::OpenPopup(
        PopupNames::MessagePopup,
        Make<MessagePopupData>(Localise(LocalisationKeys::REWARDED_ADS_UNAVAILABLE_MESSAGE) + reason,
                               LocalisationKeys::BUTTON_OK, rewardedAdFailed));
    // The error is reported to analytics only after a successful login, while the log and the
    // popup come in any case.
    if (LoginManager::Exists() && LoginManager::Get()->LoginSucceeded())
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
    // The flag is cleared as it is read, so if both a close and an error arrive, the music starts
    // just once.
    if (std::exchange(m_musicStopped, false)) AudioManager::StartMusic();
}

bool RewardedAdsManager::IsDebugRequestOpen(RewardType type) const {
    // Looks the kind up without adding an entry; a kind that never had a debug request counts as
    // not open.
    const auto request = m_debugRequests.find(type);
    return request != m_debugRequests.end() && request->second.IsWaiting();
}

template <class Endpoint>
void RewardedAdsManager::DebugNetworkChangeValue(RewardType type, const Endpoint& endpoint,
                                                 const char* warning) {
    // The first use of a kind adds an empty handle. Both debug commands share it, so removing the
    // cooldown of a kind blocks resetting its cap until the answer is in, while other kinds stay
    // free.
    RequestHandle& request = m_debugRequests[type];
    if (request.IsWaiting()) return Debug::LogWarning(warning, type);
    std::string name = NameOf(type);
    // The endpoint gets the kind in lower case, so Fuel is sent as "fuel".
    for (char& letter : name) letter = static_cast<char>(std::tolower(letter));
    request = Request(endpoint, {name}, kQuiet).OnSuccess(this, [this, type](AdResponse& response) {
        // The changed record takes the same way as a normal one, so listeners hear of it if the
        // kind was known before.
        Receive(Make<TypedRewardedAd>(type, response.rewardedAd));
    });
}

// The warning is a format text whose {0} is filled with the kind when a request is already open.
void RewardedAdsManager::DebugNetworkRemoveCooldown(RewardType type) {
    DebugNetworkChangeValue(
        type, Api::DebugRemoveAdCooldown,
        "RewardedAdsManager:DebugRemoveCooldown - debug network remove cooldown already in "
        "progress for reward {0}");
}

void RewardedAdsManager::DebugNetworkResetCapPeriod(RewardType type) {
    DebugNetworkChangeValue(
        type, Api::DebugResetAdCapPeriod,
        "RewardedAdsManager:DebugResetCapPeriod - debug network reset cap period already in "
        "progress for reward {0}");
}

}  // namespace torvex::game
