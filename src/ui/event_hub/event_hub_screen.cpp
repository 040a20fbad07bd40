/*
 * Gathers the live events of four kinds into one sorted list, shows the selected one large, and
 * opens, starts and pays out from there. RefreshContent builds the list and the first selection; a
 * press in the list comes back as EventHub_EventSelected and redraws the main panel. Later news
 * mostly just raises m_refreshHub, and OnLateUpdate then rebuilds once for the frame. OnUpdate
 * works through a queue of leaderboards beside this, with m_waitingForLeaderboard as its gate.
 * RunChecks comes after a rebuild, because both the tutorial pointer and the payout depend on what
 * is listed now.
 */
#include "ui/event_hub/event_hub_screen.h"

#include "core/events/game_event_codes.h"
#include "core/sort.h"
#include "game/base/analytics.h"
#include "game/entry/race_facts.h"
#include "game/entry/race_popups.h"
#include "game/entry/race_start.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/hub.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/popups/ftue_step_data.h"
#include "game/race/race_controller.h"
#include "ui/event_hub/event_list.h"
#include "ui/event_hub/event_panel.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_samples.h"
#include "ui/main/screen_manager.h"
#include "ui/offers/offer_claims.h"
#include "ui/startup/splash_screen.h"

namespace torvex::game {
namespace {

// Smash events and ghost events run to their end.
bool HasCompleted(const Shared<EventBase>& event) {
    // A ladder is judged by its own manager and a milestone event by the ending its manager
    // reports. An event of another kind fails both casts and gives false.
    const auto ladder = event.As<LadderEvent>();
    if (ladder) return Game::PVELadderManager()->IsEventCompleted(ladder);
    return event.As<MilestoneEvent>() &&
           static_cast<bool>(Game::MilestoneEventManager()->HasEventEndedOrCompleted(event));
}

}  // namespace

DESCRIBE(EventHubScreenNew, VantorScreenBase) {
    FIELDS(m_blurredImage, m_eventsComingSoonPanel, m_eventsComingSoonImage, m_mainHubPanel,
           m_eventHubScrollRect, m_eventHubMainPanel);
}

// ---------------------------------------------------------------- stages

void EventHubScreenNew::RefreshContent(const Value& payload) {
    BlurredScreenBase::RefreshContent(payload);
    // OnUpdate sends nothing while this is set, so a flag left over from an earlier visit would
    // block the queue.
    m_waitingForLeaderboard = false;
    // On an open screen, a payload that isn't a list just asks for a rebuild, which keeps the
    // player's selection. A list, or a closed screen, goes on to the full setup below and selects
    // afresh.
    if (IsOpen() && !payload.Is<List<Value>>()) {  // news for all screens
        m_refreshHub = true;
        return;
    }
    // Cleared before the list is filled, since PopulateLiveEventsList would otherwise carry the
    // old selection over.
    m_eventSelected = nullptr;
    m_refreshHub = false;
    m_forceFocusIndex = -1;
    m_finishedEvents.BeginVisit();
    // A payload of another type gives null here, which means that no particular event was asked
    // for.
    m_eventOpenPayload = Navigation::DataOf(payload).If<Shared<RaceEventOpenPayload>>().value_or(nullptr);
    PopulateLiveEventsList();
    if (!m_liveEvents.empty()) {
        // Without a wanted event the test fails for each entry, so the search ends at end() and
        // the first of the sorted list is selected. The same happens when the wanted id is no
        // longer listed.
        const auto wanted = std::ranges::find_if(m_liveEvents, [this](const auto& event) {
            return m_eventOpenPayload && event->id == m_eventOpenPayload->LiveEventID;
        });
        m_eventSelected = wanted == m_liveEvents.end() ? m_liveEvents.front() : *wanted;
    }
    UpdateUI();
}

void EventHubScreenNew::OnWillTransitionIn() {
    BlurredScreenBase::OnWillTransitionIn();
    SubscribeToEvents();
    // The hub lies behind this screen and must not react meanwhile. OnWillTransitionOut gives the
    // controls back, so the two calls have to stay paired.
    if (Hub::Exists()) Hub::Get()->SetControlsEnabled(false);
}

void EventHubScreenNew::SubscribeToEvents() {
    using enum GameEventCode;
    // These handlers do no work of their own. If three such events arrive in one frame,
    // OnLateUpdate still rebuilds the list once.
    for (const GameEventCode code :
         {LiveEvents_SyncedEvents, PVE_RegisteredForLadder, PVE_EventRemoved, PVG_RegisteredForEvent,
          PVG_EventRemoved, PVG_EventEnded, Smash_EventRemoved, Smash_EventEnded,
          Milestone_RegisteredForEvent, Milestone_EventEnded, Milestone_EventRemoved})
        SubscribeTo(code, [this] { m_refreshHub = true; });
    // The answer opens the gate for the next request in OnUpdate.
    SubscribeTo(PVG_ReceivedLeaderboard, [this] { m_waitingForLeaderboard = false; });
    for (const GameEventCode code : {PVG_ClaimedPrizes, PVE_CompletedLadder, Milestone_Completed})
        SubscribeTo(code, [code](const Value& payload) { ShowFinishedEvent(code, payload); });

    // Wraps a member function as a handler that first unpacks the race. A payload of another type,
    // or a null race, is dropped, so the handlers may dereference what they get.
    const auto onRace = [this](GameUIEventCode code,
                               void (EventHubScreenNew::*handler)(const Shared<RaceEventPayload>&)) {
        // The handler pointer is captured by value because it is a parameter of onRace and gone by
        // the time the event arrives.
        SubscribeTo(code, [=, this](const Value& payload) {
            if (const auto race = payload.If<Shared<RaceEventPayload>>().value_or(nullptr))
                (this->*handler)(race);
        });
    };
    onRace(GameUIEventCode::RaceSelected, &EventHubScreenNew::OnRaceSelected);
    onRace(GameUIEventCode::RaceStarted, &EventHubScreenNew::OnRaceStarted);
    SubscribeTo(GameUIEventCode::EventHub_EventSelected, &EventHubScreenNew::OnEventSelected);
    SubscribeTo(VantorUIEventCode::PopupClosed, &EventHubScreenNew::OnPopupClosed);
}

void EventHubScreenNew::OnOverlaysRefreshed() {
    BlurredScreenBase::OnOverlaysRefreshed();
    if (!Game::Exists()) return;
    // Must come before RunChecks, where CheckForForceFocus reads the event that is worked out
    // here.
    Game::LiveEventsManager()->RefreshHubEventToFocus();
    RunChecks();
}

void EventHubScreenNew::OnHasTransitionedIn() {
    BlurredScreenBase::OnHasTransitionedIn();
    // Set by RefreshContent when the screen was opened for one event; otherwise there is no popup
    // to open.
    if (!m_eventOpenPayload) return;
    const RaceEventOpenPayload& wanted = *m_eventOpenPayload;
    // The request names the race, but not the strength of the car, so the points of the selected
    // car are added now.
    const auto race = Make<RaceEventPayload>(
        wanted.CarClass, wanted.Tier, wanted.RaceEventType, wanted.MapSlotIndex, wanted.LiveEventID, nullptr,
        Game::UserCarManager()->CalculateSelectedUserCarPP(), RaceEventOpenContext::EventHub, false);
    // Takes the same path as a race chosen by hand, including the analytics.
    if (CanStillBeOpened(*race)) OnRaceSelected(race);
}

void EventHubScreenNew::OnWillTransitionOut() {
    BlurredScreenBase::OnWillTransitionOut();
    // Whoever was led to an event has seen it now, also without entering.
    if (const Shared<EventBase>& wanted = Game::LiveEventsManager()->GetHubEventToFocus())
        Game::LiveEventsManager()->AddHubEventFocused(wanted->id);
    Game::LiveEventsManager()->AddListedEvents(m_liveEvents);
    if (m_eventHubScrollRect) m_eventHubScrollRect->StopUpdating();
    // The panel is emptied before it is stopped, so it holds no event while the screen is away.
    if (m_eventHubMainPanel) {
        m_eventHubMainPanel->Refresh(nullptr, nullptr);
        m_eventHubMainPanel->StopUpdating();
    }
    if (Hub::Exists()) Hub::Get()->SetControlsEnabled(true);
}

// One leaderboard after the other.
void EventHubScreenNew::OnUpdate() {
    // One request is under way at a time: the flag is set below and cleared by
    // PVG_ReceivedLeaderboard.
    if (!IsOpen() || m_waitingForLeaderboard || m_pvgEventInfoQueue.empty()) return;
    // A copy, not a reference, since the erase on the next line destroys the front element.
    const Shared<PvGEvent> next = m_pvgEventInfoQueue.front();
    m_pvgEventInfoQueue.erase(m_pvgEventInfoQueue.begin());
    // The flag is still false on this way out, so the next in the queue gets its turn in the
    // following frame.
    if (!Game::PVGEventManager()->CanRefreshLeaderboardForEvent(next)) return;  // the panel was faster
    // Set before the request: an answer delivered within the call would clear the flag too early
    // if the two lines were swapped, and the queue would then stand still.
    m_waitingForLeaderboard = true;
    Game::PVGEventManager()->NetworkRefreshLeaderboard(next);
}

void EventHubScreenNew::OnLateUpdate() {
    // The flag is consumed only while the screen is open, because the first test ends the
    // condition before the exchange.
    if (!IsOpen() || !std::exchange(m_refreshHub, false)) return;
    PopulateLiveEventsList();
    // PopulateLiveEventsList sets the selection to null when its event is gone; the first one
    // takes its place.
    if (!m_eventSelected && !m_liveEvents.empty()) m_eventSelected = m_liveEvents.front();
    UpdateUI();
    Game::LiveEventsManager()->RefreshHubEventToFocus();
    // The results of an event would open under the splash screen, and never be seen.
    const bool isLeaving =
        m_raceStart.IsRunning() || ScreenManager::Get()->IsScreenOpen(ScreenNames::SplashScreen);
    // Checks skipped because of a popup aren't lost: when one of the event popups closes,
    // OnPopupClosed raises m_refreshHub and leads here again.
    if (!isLeaving && !ScreenManager::Get()->IsAnyPopupOpen()) RunChecks();
}

// ---------------------------------------------------------------- the events

void EventHubScreenNew::SortEvents(Events& events) {
    // Read once, so that the comparisons of one sort agree on which events have ended.
    const DateTime now = Game::ServerUtcDateTime();
    // Collected beforehand, so the managers are asked once per event and not again in each
    // comparison.
    std::unordered_set<Guid> completed;
    for (const Shared<EventBase>& event : events)
        if (HasCompleted(event)) completed.insert(event->id);
    // Of those that began together, the best paid first for which there is a car.
    const auto rankOf = [&](const EventBase& event) {
        // Tuples compare from left to right, with false before true, and the minus signs put later
        // starts and higher tiers first. Take two events alike up to the start: tier 5 without a
        // car gives (true, -5), tier 3 with one gives (false, -3), so tier 3 leads. With cars for
        // both, -5 is less than -3 and tier 5 leads. Special comes before ended, so a special
        // event that is over still precedes an ordinary running one if neither is completed.
        return std::tuple(completed.contains(event.id), !event.isSpecialEvent, event.endDate < now,
                          -event.startDate.Ticks(),
                          !Game::UserCarManager()->HasUserCarInTier(event.carClass, event.tier), -event.tier);
    };
    Sort(events, [&](const auto& a, const auto& b) { return rankOf(*a) < rankOf(*b); });
}

void EventHubScreenNew::PopulateLiveEventsList() {
    m_liveEvents.clear();
    for (const LiveEventType type :
         {LiveEventType::PvG, LiveEventType::Ladder, LiveEventType::Smash, LiveEventType::Milestone})
        if (const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(type))
            std::ranges::copy(manager->GetUnlockedActiveEvents(true), std::back_inserter(m_liveEvents));
    SortEvents(m_liveEvents);
    // The selection is matched by id and replaced by the object now in the list, or by null if the
    // event has gone. This has to follow the sort, which settles the indices.
    const int selected = IndexOf(m_eventSelected);
    m_eventSelected = selected < 0 ? nullptr : m_liveEvents[static_cast<size_t>(selected)];

    // Rebuilt in list order, so the leaderboards of the upper events are fetched first. A request
    // already under way keeps its flag, and the new queue waits for it.
    m_pvgEventInfoQueue.clear();
    const Ref<PVGEventManager> ghosts = Game::PVGEventManager();
    for (const Shared<EventBase>& event : m_liveEvents)
        if (const auto ghostEvent = event.As<PvGEvent>();
            ghostEvent && ghosts->PlayerDataForEvent(ghostEvent) &&
            PVGEventManager::InTimeWindowForPVGEvent(ghostEvent) &&
            ghosts->CanRefreshLeaderboardForEvent(ghostEvent))
            m_pvgEventInfoQueue.push_back(ghostEvent);
}

int EventHubScreenNew::IndexOf(const Shared<EventBase>& event) const {
    // Compares ids, not pointers, so an older object of the same event is still found. A null
    // event matches nothing and gives -1.
    const auto found = std::ranges::find_if(
        m_liveEvents, [&](const auto& listed) { return event && listed->id == event->id; });
    return found == m_liveEvents.end() ? -1 : static_cast<int>(found - m_liveEvents.begin());
}

void EventHubScreenNew::UpdateUI() {
    const bool hasEvents = !m_liveEvents.empty();
    SetActive(m_eventsComingSoonPanel, !hasEvents);
    SetActive(m_mainHubPanel, hasEvents);
    SetActive(m_eventHubScrollRect, hasEvents);
    if (!hasEvents) {
        // The coming-soon picture is borrowed from the splash screen. If that has no instance or
        // no picture, the image stays as it is.
        const auto splash =
            ScreenManager::Get()->GetScreenInstance(ScreenNames::SplashScreen).As<SplashScreen>();
        if (const auto picture = splash ? splash->GetCurrentSplashImage() : nullptr)
            SetSprite(m_eventsComingSoonImage, picture);
        return;
    }
    // An unlisted selection would give -1, which max turns into the first row.
    if (m_eventHubScrollRect) m_eventHubScrollRect->Init(m_liveEvents, std::max(IndexOf(m_eventSelected), 0));
    RefreshMainPanel();
}

void EventHubScreenNew::RefreshMainPanel() {
    if (m_eventSelected && m_eventHubMainPanel)
        m_eventHubMainPanel->Refresh(m_eventSelected, RaceFromHub(m_eventSelected));
}

void EventHubScreenNew::OnEventSelected(const Value& payload) {
    const auto event = payload.If<Shared<EventBase>>().value_or(nullptr);
    if (!event)
        return Debug::LogError("EventHubScreenNew:OnEventSelected - expected to receive a valid Event.");
    // The list has made its own selection before it sends this, so just the large panel has to
    // follow.
    m_eventSelected = event;
    RefreshMainPanel();
}

// ---------------------------------------------------------------- what it does by itself

void EventHubScreenNew::RunChecks() {
    // Being led and being paid exclude each other: finished events wait until the tutorial has no
    // event to point to.
    const bool isLed = CheckForForceFocus();
    if (m_eventHubScrollRect && !m_eventHubScrollRect->IsShort()) {
        // Scrolling is locked while the tutorial points, so that the row stays under the pointer.
        // A short list is left alone.
        m_eventHubScrollRect->SetScrollable(!isLed);
        if (isLed) m_eventHubScrollRect->Snap(static_cast<float>(m_forceFocusIndex));
    }
    if (!isLed) m_finishedEvents.ClaimNext();
}

// The tutorial points to an event of the hub that wants to be seen.
bool EventHubScreenNew::CheckForForceFocus() {
    // The old index is kept to tell whether the pointer must move, and the reset means that the
    // early return below leaves no focus behind.
    const int before = std::exchange(m_forceFocusIndex, -1);
    const Shared<EventBase>& wanted = Game::LiveEventsManager()->GetHubEventToFocus();
    if (!wanted || wanted->slotIndex != MapSlotIndex::Hub || IndexOf(wanted) < 0) return false;

    m_forceFocusIndex = IndexOf(wanted);
    m_eventSelected = m_liveEvents[static_cast<size_t>(m_forceFocusIndex)];
    if (m_eventHubScrollRect) m_eventHubScrollRect->SetSelectedIndex(m_forceFocusIndex);
    RefreshMainPanel();
    constexpr OverlayNames kPointer = OverlayNames::FTUEEventHubScreenNewOverlay;
    const bool isOpen = ScreenManager::Get()->IsOverlayOpen(kPointer);
    // An open pointer at the same row stays; otherwise each check would close and reopen it. If a
    // rebuild moved the event from row 2 to row 0, it is closed and opened anew.
    if (isOpen && m_forceFocusIndex == before) return true;
    if (isOpen) Navigation::CloseOverlay(kPointer);
    Navigation::OpenOverlay(kPointer, List<Shared<FTUEStepData>>{Make<FTUEStepData>(0, 0.5f)});
    return true;
}

// ---------------------------------------------------------------- races

void EventHubScreenNew::OnRaceSelected(const Shared<RaceEventPayload>& race) {
    // A popup that didn't open isn't reported to analytics.
    if (!OpenRacePopup(race, true)) return;
    const Shared<EventBase> event = LiveRaceOf(*race).event;
    const Shared<RaceEventData> data = race->RaceEvent();
    const bool isLive = RaceEventTypeExtensions::IsLiveEvent(race->RaceEventType());
    // The live event's id comes first, then the id of the race data if the race isn't a live one.
    // A live race whose event isn't found is reported as "None".
    const std::string id = event ? event->id.ToString() : data && !isLive ? data->ID.ToString() : "None";
    Analytics::UI::ScreenOpen("EventHubRacePanel",
                              {{"EventType", std::string(NameOf(race->RaceEventType()))}, {"EventID", id}});
}

void EventHubScreenNew::OnRaceStarted(const Shared<RaceEventPayload>& race) {
    Navigation::CloseAllPopups();
    // DelayedRaceStart takes no arguments, so the race has to be set before the routine starts.
    RaceController::SetRaceEventPayload(race);
    // The handle is kept because OnLateUpdate asks it whether the player is leaving. Closing the
    // popups can raise m_refreshHub, and no results may open then.
    m_raceStart = Start(DelayedRaceStart());
}

void EventHubScreenNew::OnPopupClosed(const Value& payload) {
    const auto closed = payload.As<Ref<VantorScreenBase>>();
    switch (closed->PopupName()) {
        case PopupNames::OfferPopup:
            // With rewards still open, the cars wait for that popup to close, which is the next
            // case.
            if (!ScreenManager::Get()->IsPopupOpen(PopupNames::RewardsPopup)) RevealPendingPrizeCars();
            break;
        case PopupNames::RewardsPopup:
            // If the offer opens again, its own closing reveals the cars later.
            if (!ReopenOffer(closed)) RevealPendingPrizeCars();
            break;
        // A closed race or result popup may have changed what the player has entered or finished,
        // so the list is rebuilt.
        case PopupNames::PvGEventRacePopup:
        case PopupNames::PvELadderRacePopup:
        case PopupNames::MilestoneEventRacePopup:
        case PopupNames::SmashEventRacePopup:
        case PopupNames::SmashEventRacePopupNew:
        case PopupNames::PvGEventCompletePopup:
        case PopupNames::PvELadderEventEndedPopup:
        case PopupNames::MilestoneEventCompletePopup: m_refreshHub = true; break;
        default: break;
    }
}

namespace {

ScreenSample Sample(const std::string& variant, LiveEventType type, bool isEntered) {
    // Captures by value, since the function is stored in the sample and outlives this call. It
    // selects the row with the sample event's id; without such an event the loop doesn't run.
    const auto choose = [=] {
        const auto wanted = SampleOfEvent(type, isEntered).If<Shared<LiveEventRacePopupData>>();
        const auto list = First<EventHubNewScrollRect>();
        for (int i = 0; wanted && i < list->ItemCount(); ++i)
            if (list->EventAt(i)->id == (*wanted)->m_event->id) {
                list->SetSelectedIndex(i);
                list->Snap(static_cast<float>(i));
            }
    };
    return ScreenSample({.name = ScreenNames::EventHubScreenNew, .variant = variant, .then = choose});
}
// The ladder appears twice, once entered and once not, to show both states of the same kind.
const ScreenSample kSamples[] = {
    Sample("ladder", LiveEventType::Ladder, true), Sample("entry", LiveEventType::Ladder, false),
    Sample("ghosts", LiveEventType::PvG, true), Sample("milestones", LiveEventType::Milestone, true),
    Sample("smash", LiveEventType::Smash, false)};

}  // namespace

}  // namespace torvex::game
