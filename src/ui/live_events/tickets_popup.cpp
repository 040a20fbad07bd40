/*
 * Offers a player new tickets for a live event: for gold, for an advert in ghost events, or by
 * waiting. UpdateUI decides from the event's two restrictions which ways are open, and OnUpdate
 * renews the countdowns once a second. The popup closes by itself when tickets were refilled, when
 * one has grown back or when its event ends. An advert takes longer than a click, so m_staysUntil
 * and m_addTicket hold back the closing on a grown ticket until the advert's own has been dealt
 * with.
 */
#include "ui/live_events/tickets_popup.h"

#include "core/events/game_event_codes.h"
#include "core/time_text.h"
#include "engine/uikit/localisation/texts.h"
#include "game/base/analytics.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/message_popup_data.h"
#include "game/race/race_controller.h"
#include "game/shop/rewarded_ads_manager.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_samples.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// The same type is used to look for an advert, to play it, to time the next one and to ask for its
// ticket, so these can't drift apart.
constexpr auto kTicketAd = RewardedAdsManager::RewardType::PVGTicket;
constexpr float kTicketTimerUpdateTime = 1;  // seconds

}  // namespace

DESCRIBE(LiveEventPurchaseTicketsPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_ticketRestrictionText, m_buttonGroup, m_purchaseButton,
           m_purchase_gold_cost_text, m_watchAdButton, m_watchAdButtonLabel, m_waitButton, m_waitTimerText);
    OPERATIONS(OnPurchaseClicked, OnWatchAdClicked);
}

void LiveEventPurchaseTicketsPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    if (m_popupData && Event()) UpdateUI();
}

void LiveEventPurchaseTicketsPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    // A refill of any of these kinds closes the popup, also while an advert holds back the check
    // in OnUpdate.
    for (const GameEventCode code :
         {GameEventCode::PVE_RefilledTicketsForLadder, GameEventCode::PVG_RefilledTicketsForEvent,
          GameEventCode::Milestone_RefilledTickets})
        SubscribeTo(code, [this](const Value&) { Close(); });
    SubscribeTo(GameEventCode::LiveEvents_SyncedEvents, [this](const Value&) { OnSyncedEvents(); });
    SubscribeTo(GameEventCode::PVG_EventEnded, &LiveEventPurchaseTicketsPopup::OnEventEnded);
    SubscribeTo(GameEventCode::Milestone_EventEnded, &LiveEventPurchaseTicketsPopup::OnEventEnded);
    SubscribeTo(GameEventCode::Network_ReceivedPVGTicket, [this](const Value&) { OnPVGTicketAdCompleted(); });
    StayForAdvert();
}

// A ticket that grows back meanwhile mustn't cost the advert's own, which comes a little after its end.
void LiveEventPurchaseTicketsPopup::StayForAdvert() {
    constexpr double kSecondsToGrant = 0.5;
    // Infinity keeps the check in OnUpdate false however long the advert runs. If it ends or fails
    // at 100 seconds of real time, the popup may close from 100.5 on.
    SubscribeTo(GameEventCode::RewardedAd_RewardedAdStarted,
                [this] { m_staysUntil = std::numeric_limits<double>::infinity(); });
    for (const GameEventCode code :
         {GameEventCode::RewardedAd_RewardedAdFinished, GameEventCode::RewardedAd_RewardedAdFailed})
        SubscribeTo(code, [this] { m_staysUntil = Clock::RealTime() + kSecondsToGrant; });
}

void LiveEventPurchaseTicketsPopup::OnWillTransitionOut() {
    BlurredPopupBase::OnWillTransitionOut();
    // Zero makes the countdowns due at once when the popup opens again. It also clears an infinite
    // hold, which would otherwise keep the next visit from closing by itself.
    m_nextUpdateTime = m_staysUntil = 0;
}

void LiveEventPurchaseTicketsPopup::OnUpdate() {
    BlurredPopupBase::OnUpdate();
    if (!IsOpen() || !m_popupData || !Event()) return;
    if (Clock::RealTime() >= m_nextUpdateTime) {
        UpdateNextTicketTimer();
        UpdateWatchAdButton();
    }
    // Checked every frame, not once a second. While AddTicket runs it is left to that routine to
    // close the popup, and a player without an entry has no tickets to count.
    if (Clock::RealTime() >= m_staysUntil && !m_addTicket.IsRunning() && m_popupData->m_playerData &&
        LiveEventUtil::NumTicketsForEvent(Event(), m_popupData->m_playerData) > 0)
        Close();
}

// ---------------------------------------------------------------- what is on offer

void LiveEventPurchaseTicketsPopup::UpdateUI() {
    const bool cannotBuy = Event()->disableTicketRefill, cannotWait = Event()->disableTicketRegen;
    SetActive(m_ticketRestrictionText, cannotBuy || cannotWait);
    // Without a restriction this picks the last text, which isn't seen because the line above has
    // hidden it.
    SetText(m_ticketRestrictionText,
            Localise(cannotBuy && cannotWait ? Key::LIVE_EVENT_TICKET_REGEN_AND_PURCHASE_DISABLED
                     : cannotBuy             ? Key::LIVE_EVENT_TICKET_PURCHASE_DISABLED
                                             : Key::LIVE_EVENT_TICKET_REGEN_DISABLED));
    // The group goes only if neither way is open. With one restriction, the button of the other
    // way stays.
    SetActive(m_buttonGroup, !cannotBuy || !cannotWait);
    SetActive(m_purchaseButton, !cannotBuy);
    SetText(m_purchase_gold_cost_text, FormatAmount(Event()->ticketRefillGoldCost));
    // Watching an advert counts as a purchase here, so an event without refills doesn't offer it,
    // and neither does any event but a ghost event.
    SetActive(m_watchAdButton,
              !cannotBuy && Event().As<PvGEvent>() && Game::RewardedAdsManager()->HasAdvertsFor(kTicketAd));
    SetActive(m_waitButton, !cannotWait);
    UpdateNextTicketTimer();
    // Must follow the SetActive calls, as it skips a button whose node is off.
    UpdateWatchAdButton();
}

void LiveEventPurchaseTicketsPopup::UpdateNextTicketTimer() {
    m_nextUpdateTime = Clock::RealTime() + kTicketTimerUpdateTime;
    const Duration left = LiveEventUtil::TimeUntilNextTicketRegeneration(Event(), m_popupData->m_playerData,
                                                                         Game::ServerUtcDateTime());
    // Without an entry or a ticket on its way, the time is hidden instead of showing zero.
    const bool isGrowing = m_popupData->m_playerData && left > Duration();
    SetActive(m_waitTimerText, isGrowing);
    if (isGrowing) SetText(m_waitTimerText, ToLongString(left));
}

void LiveEventPurchaseTicketsPopup::UpdateWatchAdButton() {
    if (!m_watchAdButton || !m_watchAdButton->GetNode()->IsActive()) return;
    const RewardedAdsManager& ads = *Game::RewardedAdsManager();
    // Rounded up, so that the last fraction of a second still counts as 1 and the button isn't
    // offered early. A wait of 3725 seconds reads 01:02:05.
    const int wait =
        ToInt32(std::ceil(ads.CalculateTimeUntilNextAd(kTicketAd, Game::ServerUtcDateTime()).TotalSeconds()));
    SetText(m_watchAdButtonLabel,
            wait == 0 ? Localise(Key::FUEL_POPUP_WATCH_AD)
                      : LocaliseFormat(Key::FUEL_POPUP_NEXT_AD_IN, Format("{0:D2}:{1:D2}:{2:D2}", wait / 3600,
                                                                          wait / 60 % 60, wait % 60)));
    SetInteractable(m_watchAdButton,
                    ads.IsRewardedAdReadyToPlay() && wait == 0 && !IsRacingWithFullTickets());
}

// Asked from a running ghost race, which may belong to another event.
bool LiveEventPurchaseTicketsPopup::IsRacingWithFullTickets() const {
    const Shared<RaceEventPayload>& race = RaceController::RaceEventPayload();
    const Ref<PVGEventManager> manager = Game::PVGEventManager();
    // The race's own event is looked up, not the popup's. Outside a race, or in one that belongs
    // to no ghost event, the answer is false and the button isn't held back.
    const Shared<PvGEvent> event = race ? manager->PVGEventForTierEvent(race->TierEvent()) : nullptr;
    const auto entry = event ? manager->PlayerDataForEvent(event) : nullptr;
    return entry && LiveEventUtil::NumTicketsForEvent(event, entry) == event->maxTickets;
}

// ---------------------------------------------------------------- gold

void LiveEventPurchaseTicketsPopup::OnPurchaseClicked() {
    const int32_t missing =
        Event()->ticketRefillGoldCost - Game::UserProfileManager()->Balance(Currency::Type::Gold);
    // Sends the player to the shop for just the shortfall: with a cost of 50 and a balance of 30
    // it asks for 20.
    if (missing > 0) return MiniShopPopupData::Show(Currency::Type::Gold, missing);
    // The lambda holds the event itself and not the popup, so a confirmation refills the event
    // that was asked about, even if this popup has closed or a sync has replaced its event
    // meanwhile.
    AskToConfirm(Key::CONFIRM_PURCHASE_TITLE, Key::CONFIRM_PURCHASE_LIVE_EVENT_TICKETS, [event = Event()] {
        if (const auto manager = LiveEventsManager::GetEventManager(event))
            manager->NetworkRefillTickets(event);
    });
}

// ---------------------------------------------------------------- an advert

void LiveEventPurchaseTicketsPopup::OnWatchAdClicked() {
    // Only plays the advert. The ticket is asked for later, when Network_ReceivedPVGTicket leads
    // to OnPVGTicketAdCompleted.
    Game::RewardedAdsManager()->PlayAdIfOnline(kTicketAd);
}

void LiveEventPurchaseTicketsPopup::OnPVGTicketAdCompleted() {
    const Shared<PvGEvent> event = m_popupData ? Event().As<PvGEvent>() : nullptr;
    if (!event) return Debug::LogError("{0}:OnPVGTicketAdCompleted - the event is no PvGEvent", NameText());
    // Reported before the checks below, so the advert counts as watched even if no ticket can be
    // given.
    Analytics::Ads::AdWatched("PVGTicket", "None", "1");
    // The event may have ended during the advert. The player is told so, and no ticket is
    // requested.
    if (Game::ServerUtcDateTime() > event->endDate)
        return Navigation::OpenPopup(
            PopupNames::MessagePopup,
            Make<MessagePopupData>(
                LocaliseFormat(Key::PVG_REMATCH_AFTER_EVENT_END_POPUP_MESSAGE, event->name.value_or(""))));
    if (!Game::PVGEventManager()->PvGConfig())
        return Debug::Log("OnPVGTicketAdCompleted - PvGConfig object is null.");
    if (!m_popupData->m_playerData)
        return Debug::LogError("{0}:OnPVGTicketAdCompleted - the player hasn't entered the event",
                               NameText());
    if (LiveEventUtil::NumTicketsForEvent(event, m_popupData->m_playerData) == event->maxTickets)
        return Debug::LogError("{0}:OnPVGTicketAdCompleted - the player has all tickets", NameText());
    // The handle is kept because OnUpdate asks whether the routine still runs.
    m_addTicket = Start(AddTicket());
}

Routine LiveEventPurchaseTicketsPopup::AddTicket() {
    const Ref<PVGEventManager> manager = Game::PVGEventManager();
    manager->NetworkAddTicket(kTicketAd, Event().As<PvGEvent>());
    // Waits for the answer, whatever it is: the popup closes after a failed request too.
    co_await Until([manager] { return !manager->WaitingForNetworkResponse(); });
    Close();
}

// ---------------------------------------------------------------- the event changes

void LiveEventPurchaseTicketsPopup::OnSyncedEvents() {
    const Ref<IRaceEventManager> manager =
        m_popupData ? LiveEventsManager::GetEventManager(Event()) : nullptr;
    if (!manager) return Close();
    // A sync can bring new objects for the same events, so the popup takes the one with its id and
    // redraws. If the id is gone it keeps the event it has.
    if (const Shared<EventBase> event = manager->GetEvent(Event()->id)) {
        m_popupData->m_event = event;
        UpdateUI();
    }
}

void LiveEventPurchaseTicketsPopup::OnEventEnded(const Value& payload) {
    const auto event = payload.As<Shared<EventBase>>();
    // Compared by id, as the payload may hold another object for the same event. The end of a
    // different event leaves the popup open.
    if (event && m_popupData && Event() && event->id == Event()->id) Close();
}

namespace {

const ScreenSample kSample(
    {.name = PopupNames::LiveEventPurchaseTicketsPopup, .data = [] {
         const auto race =
             SampleOfEvent(LiveEventType::PvG, true).If<Shared<LiveEventRacePopupData>>().value_or(nullptr);
         const auto data = Make<LiveEventPurchaseTicketsPopupData>();
         // The data then has no event, a case that RefreshContent and OnUpdate check for.
         if (!race) return Value(data);
         const auto entry = Make<PvGEventPlayerData>();
         entry->lastTicketRefresh = Game::ServerUtcDateTime();
         data->m_event = race->m_event;
         data->m_playerData = entry;
         return Value(data);
     }});

}  // namespace

}  // namespace torvex::game
