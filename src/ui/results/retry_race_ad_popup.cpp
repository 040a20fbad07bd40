/*
 * Offers another try after lost races, paid for as usual or by watching an advert. The usual way
 * hands over to the caller's retry callback at once. The advert way is longer: the advert plays,
 * an event reports the rematch, a routine asks the backend for it, and only a received response
 * leads to the caller's start callback. That routine runs on Game and holds the popup's data
 * itself, so it can finish after the popup has closed.
 */
#include "ui/results/retry_race_ad_popup.h"

#include "core/events/game_event_codes.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/entry/race_facts.h"
#include "game/entry/race_gate.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/race/losses_since_rematch.h"
#include "game/race/race_controller.h"
#include "game/shop/rewarded_ads_manager.h"
#include "ui/kit/elements.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

constexpr auto kRematch = RewardedAdsManager::RewardType::Rematch;

DESCRIBE(RetryRaceAdPopupData, VantorPopupData) {}
DESCRIBE(RetryRaceAdPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_fuelCostContainer, m_fuelLabel, m_ticketCostContainer, m_ticketLabel,
           m_characterImage, m_characterImageName);
    OPERATIONS(OnWatchToEarnButtonClicked, OnUseFuelPressed);
}

// Each of these has to hold: the losses earn a rematch, rematch adverts exist, one is ready to
// play, and the waiting time since the last is over. Zero seconds left already counts as over.
bool RetryRaceAdPopup::HasAdRetryAvailable(const Shared<RaceEventPayload>& payload) {
    const RewardedAdsManager& ads = *Game::RewardedAdsManager();
    return LossesSinceRematch::EarnsRematch(payload) && ads.HasAdvertsFor(kRematch) &&
           ads.IsRewardedAdReadyToPlay() &&
           ads.CalculateTimeUntilNextAd(kRematch, Game::ServerUtcDateTime()).TotalSeconds() <= 0;
}

void RetryRaceAdPopup::RefreshContent(const Value& payload) {
    // Any payload that is not a list of values is ignored, and the popup keeps what it showed.
    if (!payload.Is<List<Value>>()) return;
    BlurredPopupBase::RefreshContent(payload);
    // A race found here means that the popup data and its payload exist as well, which the ticket
    // line below relies on.
    const auto race =
        m_popupData && m_popupData->RaceEventPayload ? m_popupData->RaceEventPayload->RaceEvent() : nullptr;
    SetActive(m_fuelCostContainer, race && race->FuelCost > 0);
    if (race) SetText(m_fuelLabel, std::to_string(race->FuelCost));
    const int32_t tickets = race ? TicketCostOf(*m_popupData->RaceEventPayload) : 0;
    // Tickets come from TicketCostOf() and fuel from the race itself, so either, both or neither
    // of the two costs may be visible.
    SetActive(m_ticketCostContainer, tickets > 0);
    SetText(m_ticketLabel, std::to_string(tickets));
    if (m_characterImage) m_characterImage->Show(m_characterImageName);
}

void RetryRaceAdPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    SubscribeTo(GameEventCode::Network_ReceivedAdRematch, [this] { OnReceivedAdRematchCompleted(); });
    SubscribeTo(GameEventCode::RewardedAd_RewardedAdChanged, &RetryRaceAdPopup::OnRewardedAdChanged);
}

// The advert has been used up.
void RetryRaceAdPopup::OnRewardedAdChanged(const Value& payload) {
    const auto changed = payload.If<Shared<TypedRewardedAd>>().value_or(nullptr);
    if (!changed)
        return Debug::LogError(
            "RetryRaceAdPopup:OnRewardedAdChanged expected to receive a RewardedAdsManager.TypedRewardedAd.");
    // Adverts for other rewards raise the same event and must not close this popup.
    if (changed->type == kRematch) Close();
}

void RetryRaceAdPopup::OnUseFuelPressed() {
    // While the rematch for an advert is under way, paying as well would start the race a second
    // time.
    if (!m_popupData || !m_popupData->OnRaceRetry || m_rematch.IsRunning()) return;
    m_popupData->OnRaceRetry();
    Close();
}

void RetryRaceAdPopup::OnWatchToEarnButtonClicked() {
    if (m_rematch.IsRunning()) return;
    // Checked before the advert plays, so that nobody watches one for an event that has already
    // ended.
    if (m_popupData && IsEventOver(m_popupData->RaceEventPayload)) return Close();
    Game::RewardedAdsManager()->PlayAdIfOnline(kRematch);
}

void RetryRaceAdPopup::OnReceivedAdRematchCompleted() {
    if (!m_popupData || !m_popupData->RaceEventPayload)
        return Debug::LogError("OnReceivedAdRematchCompleted - RaceEventPayload object is null.");
    Analytics::Ads::AdWatched(NameOf(kRematch), "None", "1");
    // The data is handed over as a shared pointer, which keeps the race and both callbacks alive
    // for the routine.
    m_rematch =
        Game::StartDelegateCoroutine(DelayedRaceRematchForAd(m_popupData));  // it may outlive the popup
    LossesSinceRematch::Reset();
}

namespace {

// The manager that was asked; none for a race of the campaign.
Ref<IRaceEventManager> AskForLiveRematch(const RaceEventPayload& race) {
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    // Live ladders and milestone events each send the request through their own manager. For other
    // kinds the null result makes the caller use RaceController instead.
    if (RaceEventTypeExtensions::IsLiveLadderEvent(race.RaceEventType())) {
        Game::PVELadderManager()->NetworkRaceRematchForAd(race.TierEvent(), car);
        return Game::PVELadderManager();
    }
    if (!RaceEventTypeExtensions::IsMilestoneEvent(race.RaceEventType())) return nullptr;
    Game::MilestoneEventManager()->NetworkRaceRematchForAd(race.TierEvent(), car);
    return Game::MilestoneEventManager();
}

}  // namespace

Routine RetryRaceAdPopup::DelayedRaceRematchForAd(Shared<Data> data) {
    const Shared<game::RaceEventPayload>& race = data->RaceEventPayload;
    if (!data->OnRaceStart) co_return;
    // Asked once more, because the event may have ended while the advert was playing.
    if (IsEventOver(race)) co_return Navigation::ClosePopup(PopupNames::RetryRaceAdPopup);

    if (const Ref<IRaceEventManager> manager = AskForLiveRematch(*race)) {
        // The end of waiting does not tell success from failure; only ReceivedNetworkResponse()
        // does. After a failure the routine stops here, without closing the popup or starting the
        // race.
        co_await Until([&] { return !manager->WaitingForNetworkResponse(); });
        if (!manager->ReceivedNetworkResponse()) co_return;
    } else {
        // False means there is no response to wait for.
        if (!RaceController::NetworkRaceRematchForAd(race)) co_return;
        co_await Until([] { return !RaceController::WaitingForNetworkResponse(); });
        if (!RaceController::ReceivedNetworkResponse()) co_return;
    }
    // Closed by name, since this static routine has no popup object to call Close() on.
    Navigation::ClosePopup(PopupNames::RetryRaceAdPopup);
    data->OnRaceStart();
}

namespace {

Value SampleOffer() {
    const auto data = Make<RetryRaceAdPopupData>();
    data->RaceEventPayload = RaceEventPayload::ForRace("Road D Easy Money Easy 1");
    return data;
}

const ScreenSample kSample({.name = PopupNames::RetryRaceAdPopup, .data = SampleOffer});

}  // namespace

}  // namespace torvex::game
