/*
 * Keeps live events in step with the backend, the clock and the tier map. Events come in through
 * ReplaceEvents and Receive, and SetUp turns those that are due into a tier event with its race,
 * rewards and entry criteria, registered in the databases. What was built is remembered in
 * m_placed, so that TakeDown can remove it again. OnUpdate looks at the events at intervals, puts
 * them up or takes them down as their time window opens and closes, and pauses while
 * m_canUpdateEvents is false. Which slots, hub list and event codes apply comes from m_rules, so
 * the same steps serve several kinds of event.
 */
#include "game/live_events/race_event_manager.h"

#include "core/events/game_event_codes.h"
#include "core/list.h"
#include "engine/uikit/screens/screen_base.h"
#include "game/cars/current_race.h"
#include "game/data/wire/sync_response.h"
#include "game/live_events/live_events_manager.h"
#include "game/popups/message_popup_data.h"

namespace torvex::game {

DESCRIBE(IRaceEventManager, EventSubscriber) {
    FIELDS(m_daily_event_info_preview_duration_days, m_daily_event_info_finished_duration_days);
}

// ---------------------------------------------------------------- what the backend sends

// Between the start of a race and its results the map stays as it is.
void IRaceEventManager::Subscribe() {
    // Restarts the wait as well, so the next look comes a full kEventsUpdateTime after the sync
    // and not at once.
    SubscribeTo(GameEventCode::Network_SyncSucceeded, [this] {
        m_lastEventsUpdateTime = Clock::RealTime();
        m_canUpdateEvents = true;
    });
    // The payload may hold another type or an empty reference, hence the two checks. Closing any
    // other screen leaves the block as it is.
    SubscribeTo(VantorUIEventCode::ScreenClosed, [this](const Value& payload) {
        const auto screen = payload.If<Ref<VantorScreenBase>>();
        if (screen && *screen && (*screen)->ScreenName() == ScreenNames::ResultScreen)
            m_canUpdateEvents = true;
    });
    SubscribeTo(GameEventCode::Race_Started, [this] { m_canUpdateEvents = false; });
    // A race that is quit lifts the block at once, without waiting for a result screen to close.
    SubscribeTo(GameEventCode::Race_Quit, [this] { m_canUpdateEvents = true; });
}

// Unwraps the payload so that receive is never called with null: a wrong type and an empty pointer
// are both logged and dropped. The callback is captured by copy because the subscription outlives
// this call.
void IRaceEventManager::FollowPoll(std::function<void(const Shared<SyncEventsResponse>&)> receive) {
    SubscribeTo(GameEventCode::LiveEvents_ReceivedEvents, [=, this](const Value& payload) {
        const auto response = payload.If<Shared<SyncEventsResponse>>().value_or(nullptr);
        if (!response) return LogWrongPayload("OnLiveEventsSynced", "SyncEventsResponse");
        receive(response);
    });
}

void IRaceEventManager::LogWrongPayload(const std::string& handler, const std::string& expected) const {
    Debug::LogError("{0}:{1} - expected to receive a {2}.", GetType().name, handler, expected);
}

void IRaceEventManager::LogWrongList(const EventCode& code, const Type& type) const {
    // The handler name is built from what follows the first underscore, so the code in the example
    // is logged as "OnReceivedPVELadders". Without an underscore, npos + 1 wraps to 0 and the
    // whole name is used.
    const std::string name = code.ToString();  // "GameEventCode.Network_ReceivedPVELadders"
    LogWrongPayload("On" + name.substr(name.find('_') + 1), "List<" + std::string(type.name) + ">");
}

void IRaceEventManager::ReplacePlayerData(std::vector<Shared<EventPlayerDataBase>> playerData) {
    m_playerData = std::move(playerData);
}

void IRaceEventManager::ReplaceEvents(const Events& events) {
    // Copied because TakeDownEverything empties m_events, while CarryOver below still needs the
    // older objects.
    const Events older = m_events;
    // Those that stay keep their tier events: the player may be on his way into one of their races.
    m_formerTierEvents.clear();
    // Has to run before TakeDownEverything clears m_placed. Place picks these tier events up again
    // by event id.
    for (const auto& [id, placed] : m_placed) m_formerTierEvents.emplace(id, placed.tierEvent);
    TakeDownEverything();
    for (const Shared<EventBase>& event : events) {
        // Done here because Receive can't do it: m_events has been emptied, so each event looks
        // new to it.
        for (const Shared<EventBase>& old : older)
            if (old->id == event->id) CarryOver(*old, *event);
        Receive(event);
    }
    // Lets go of the tier events whose events did not come back. Left in place, they would be
    // reused by a later Place.
    m_formerTierEvents.clear();
    m_lastEventsUpdateTime = Clock::RealTime();
}

// A new event is listed and, if it is due and finds a slot, set up. A known one replaces its older
// object and is rebuilt on the map, or taken down when it is no longer wanted.
void IRaceEventManager::Receive(const Shared<EventBase>& event) {
    if (!event) return;
    // Where an end is announced, a registered player's event stays wanted outside its time window,
    // so one that ended an hour ago with prizes unclaimed is not taken down here.
    const bool staysForPlayer = m_rules.ended && IsRegisteredForEvent(event);
    const bool isWanted = staysForPlayer || IsInTimeWindow(event);
    const auto known = std::ranges::find(m_events, event->id, [](const auto& listed) { return listed->id; });
    if (known == m_events.end()) {
        m_events.push_back(event);
        // Looks at the start only. With isSetUpOnArrival, an event whose end has already passed is
        // therefore put up too.
        const bool hasBegun = event->startDate <= Game::ServerUtcDateTime();
        if ((isWanted || (m_rules.isSetUpOnArrival && hasBegun)) && !FindPlaced(event) &&
            HasAvailableSlot(*event))
            SetUp(*event);
        return;
    }
    // Must come before the assignment, which may release the last reference to the older object.
    CarryOver(**known, *event);
    *known = event;
    if (!isWanted) return TakeDown(*event);
    const auto placed = m_placed.find(event->id);
    // One that has ended may have left its place to the next.
    if (placed == m_placed.end() && !HasAvailableSlot(*event)) return;
    // Without this, SetUp would add the new race beside the old one and lose track of the old
    // rewards. The entry in m_placed survives, so SetUp keeps the tier event and its slot.
    if (placed != m_placed.end()) RemoveContents(placed->second);
    SetUp(*event);
}

void IRaceEventManager::Receive(const Shared<EventPlayerDataBase>& playerData) {
    if (!playerData) return;
    // Matching by eventId keeps one record per event here: later data replaces earlier data.
    const auto known = std::ranges::find(m_playerData, playerData->eventId,
                                         [](const auto& listed) { return listed->eventId; });
    if (known == m_playerData.end())
        m_playerData.push_back(playerData);
    else
        *known = playerData;
}

void IRaceEventManager::RemovePlayerData(const Guid& eventId) {
    std::erase_if(m_playerData, [&](const auto& listed) { return listed->eventId == eventId; });
}

// ---------------------------------------------------------------- the look at the events, once a second

void IRaceEventManager::OnUpdate() {
    if (!m_canUpdateEvents || Clock::RealTime() < m_lastEventsUpdateTime + kEventsUpdateTime) return;
    // Works on a copy, because UpdateEvent can reach Forget, which erases from m_events and would
    // invalidate the loop.
    for (const Shared<EventBase>& event : Events(m_events)) UpdateEvent(event);
    m_lastEventsUpdateTime = Clock::RealTime();
}

// Within the window an event is put up if it can be. Outside it, managers without an end
// announcement just take it down, while the others keep it until the player has nothing left to
// claim.
void IRaceEventManager::UpdateEvent(const Shared<EventBase>& event) {
    const bool isOnMap = FindPlaced(event) != nullptr;
    if (IsInTimeWindow(event)) {
        // Tried again at each look, so an event that found its slot occupied goes up once the slot
        // is free.
        if (!isOnMap && !HasPlayerFinished(*event) && HasAvailableSlot(*event)) SetUp(*event);
        return;
    }
    if (!m_rules.ended) {
        // The event stays in m_events after being taken down, so this check keeps the removal from
        // being routed again at every look.
        if (!isOnMap) return;
        TakeDown(*event);
        return EventRouter::Route(m_rules.removed, event);
    }
    // Events that haven't started also get this far, and must not be forgotten or announced as
    // ended.
    if (Game::ServerUtcDateTime() <= event->endDate) return;
    if (!IsRegisteredForEvent(event)) return Forget(event);
    // Its prizes are still to be claimed.
    if (m_announcedAsEnded.insert(event->id).second) EventRouter::Route(*m_rules.ended, event);
}

// The event must be held outside m_events, as in the copy OnUpdate loops over: erasing would
// otherwise change or destroy the pointer still used below. The optional announcement runs once
// the event is off the map and the list, but before the removal is routed.
void IRaceEventManager::Forget(const Shared<EventBase>& event, const std::function<void()>& announce) {
    TakeDown(*event);
    std::erase_if(m_events, [&](const auto& listed) { return listed->id == event->id; });
    m_announcedAsEnded.erase(event->id);
    OnForgotten(event->id);
    if (announce) announce();
    EventRouter::Route(m_rules.removed, event);
}

// ---------------------------------------------------------------- onto the map

bool IRaceEventManager::HasAvailableSlot(const EventBase& event) const {
    // The hub takes any number of events, while a slot takes one. For MapSlotIndex::None, true is
    // no promise: Place may still find all candidate slots taken.
    const Shared<TierData> tier = TierDatabase::Get(event.carClass, event.tier);
    return tier &&
           (event.slotIndex == MapSlotIndex::Hub || !((*tier).*m_rules.slots).Contains(event.slotIndex));
}

void IRaceEventManager::SetUp(const EventBase& event) {
    const auto known = m_placed.find(event.id);
    // An event already on the map keeps its tier event and slot. In that case RemoveContents must
    // have run first, or the old contents stay beside the new.
    Placed* const placed = known == m_placed.end() ? Place(event) : &known->second;
    if (!placed) return;
    TierEvent& tierEvent = *placed->tierEvent;
    tierEvent.DisplayName = event.name.value_or("");

    // Filled before CreateRaceEventData, which is handed the record and can refer to the rewards
    // in it.
    placed->rewards = CreateRewards(event);
    for (const Shared<RaceEventReward>& reward : placed->rewards)
        if (reward) RaceEventsDatabase::AddRaceEventReward(reward);

    // Without a race the tier event still stays on the map, only with nothing added to it.
    if (const Shared<RaceEventData> race = CreateRaceEventData(event, *placed)) {
        RaceEventsDatabase::AddRaceEventData(race);
        tierEvent.AddRaceEvent(Make<TierRaceEventData>(tierEvent.DisplayName, race->ID, false));
    }

    // Kept in the record because RemoveContents needs the same object to unregister it.
    placed->preEntryCriteria =
        LiveEventUtil::GenerateRaceEventEntryCriteria(event.entryCriteria, m_rules.criteriaName);
    if (placed->preEntryCriteria) RaceEventsDatabase::AddRaceEventEntryCriteria(placed->preEntryCriteria);
}

// None without a free place.
IRaceEventManager::Placed* IRaceEventManager::Place(const EventBase& event) {
    const Shared<TierData> tier = TierDatabase::Get(event.carClass, event.tier);
    if (!tier) return nullptr;
    // The rules hold pointers to members of TierData, so each kind of event fills its own slots of
    // the same tier.
    auto& slots = (*tier).*m_rules.slots;

    MapSlotIndex slot = event.slotIndex;
    // An event without a slot of its own takes the first free candidate in the listed order: if
    // the first of three is occupied, it gets the second. If all are, it isn't placed, and no
    // error is logged.
    if (slot == MapSlotIndex::None && !m_rules.candidateSlots.empty()) {
        const auto isFree = [&](MapSlotIndex candidate) { return !slots.Contains(candidate); };
        const auto found = std::ranges::find_if(m_rules.candidateSlots, isFree);
        if (found == m_rules.candidateSlots.end()) return nullptr;
        slot = *found;
    } else if (slot != MapSlotIndex::Hub && slots.Contains(slot)) {
        Debug::LogError(
            "{0}:CreateTierEventFor{1} - unable to create event {2} in slot {3}, as it is occupied!",
            GetType().name, event.GetType().name, event.id, slot);
        return nullptr;
    }

    // During ReplaceEvents the earlier tier event is used again, so a screen holding it still
    // matches in GetEventBaseForTierEvent, which compares pointers.
    const auto former = m_formerTierEvents.find(event.id);
    const auto tierEvent =
        former == m_formerTierEvents.end() ? Make<TierEvent>(event.name.value_or("")) : former->second;
    if (slot == MapSlotIndex::Hub)
        ((*tier).*m_rules.hubList).Set(event.id, tierEvent);
    else
        slots.Set(slot, tierEvent);
    return &m_placed.emplace(event.id, Placed{tierEvent}).first->second;
}

Shared<RaceEventData> IRaceEventManager::RaceFrom(const LiveEventRace& race) {
    const auto data = Make<RaceEventData>();
    data->TrackScene = race.raceScene.value_or("");
    data->TrackPrefab = race.raceTrack.value_or("");
    data->LapCount = race.lapCount;
    data->FuelCost = race.fuelCost;
    data->WinCondition = Make<RaceEventWinCondition>(race.winConditionType, race.winConditionRequirement);
    // Opponents are not read from the race passed in: the four lists start out empty.
    data->OpponentCarModels = List<std::string>::New();
    data->OpponentCarVariants = List<std::string>::New();
    data->OpponentCarParams = List<std::string>::New();
    data->OpponentGridSlotsInUse = List<int32_t>::New();
    return data;
}

void IRaceEventManager::AddEntryCriteria(RaceEventData& race,
                                         const Shared<LiveEventEntryCriteria>& wanted) const {
    const auto criteria = LiveEventUtil::GenerateRaceEventEntryCriteria(wanted, m_rules.criteriaName);
    if (!criteria) return;
    // The race refers to its criteria by id only, so they must also be registered below. When none
    // are generated, the race keeps the id it had.
    race.EntryCriteriaID = criteria->m_id;
    RaceEventsDatabase::AddRaceEventEntryCriteria(criteria);
}

// ---------------------------------------------------------------- off the map

// The tier event stays, so that open screens keep a valid one while its races are built anew.
void IRaceEventManager::RemoveContents(Placed& placed) {
    // The races are found through the tier event's entries, so ClearRaceEvents may only run after
    // this loop. The criteria are removed through the race, and so go before it.
    for (const Shared<TierRaceEventData>& entry : placed.tierEvent->RaceEvents)
        if (const auto race = RaceEventsDatabase::GetRaceEventByGUID(entry->RaceEventGuid)) {
            RaceEventsDatabase::RemoveRaceEventEntryCriteria(race);
            RaceEventsDatabase::RemoveRaceEventData(race);
        }
    placed.tierEvent->ClearRaceEvents();
    for (const Shared<RaceEventReward>& reward : placed.rewards)
        if (reward) RaceEventsDatabase::RemoveRaceEventReward(reward);
    // Emptied so that a second call has nothing to unregister twice and SetUp can start afresh.
    placed.rewards.clear();
    if (placed.preEntryCriteria) RaceEventsDatabase::RemoveRaceEventEntryCriteria(placed.preEntryCriteria);
    placed.preEntryCriteria = nullptr;
}

void IRaceEventManager::TakeDown(const EventBase& event) {
    const auto placed = m_placed.find(event.id);
    if (placed == m_placed.end()) return;
    RemoveContents(placed->second);
    if (const Shared<TierData> tier = TierDatabase::Get(event.carClass, event.tier)) {
        auto& slots = (*tier).*m_rules.slots;
        // Searches by tier event and not by the event's slotIndex, since Place may have chosen the
        // slot itself: an event with None can sit in any candidate. If no slot holds it, it is
        // removed from the hub list.
        const auto slot = std::ranges::find_if(
            slots, [&](const auto& entry) { return entry.second == placed->second.tierEvent; });
        if (slot != slots.end())
            slots.Remove(MapSlotIndex(slot->first));
        else
            ((*tier).*m_rules.hubList).Remove(event.id);
    }
    // Erased last, because the search above still reads the record.
    m_placed.erase(placed);
}

void IRaceEventManager::TakeDownEverything() {
    // Unregisters the contents while m_placed still lists them; emptying the tiers alone would
    // leave them in the databases. Player data and m_announcedAsEnded are kept, so an ended event
    // that comes back isn't announced twice.
    for (auto& [id, placed] : m_placed) RemoveContents(placed);
    for (const Shared<TierData>& tier : TierDatabase::All()) {
        (*tier).*m_rules.slots = {};
        (*tier).*m_rules.hubList = {};
    }
    m_placed.clear();
    m_events.clear();
}

// ---------------------------------------------------------------- questions

const IRaceEventManager::Placed* IRaceEventManager::FindPlaced(const Shared<EventBase>& event) const {
    const auto placed = event ? m_placed.find(event->id) : m_placed.end();
    return placed == m_placed.end() ? nullptr : &placed->second;
}

Shared<EventBase> IRaceEventManager::GetEvent(const Guid& eventId) const {
    for (const Shared<EventBase>& event : m_events)
        if (event->id == eventId) return event;
    return nullptr;
}

Shared<EventBase> IRaceEventManager::GetEventBaseForTierEvent(const Shared<TierEvent>& tierEvent) const {
    for (const auto& [id, placed] : m_placed)
        if (tierEvent && placed.tierEvent == tierEvent) return GetEvent(id);
    return nullptr;
}

Shared<TierEvent> IRaceEventManager::GetTierEventForEvent(const Shared<EventBase>& event) const {
    const Placed* placed = FindPlaced(event);
    return placed ? placed->tierEvent : nullptr;
}

Shared<EventPlayerDataBase> IRaceEventManager::GetPlayerDataForEvent(const Shared<EventBase>& event) const {
    for (const Shared<EventPlayerDataBase>& data : m_playerData)
        if (event && data->eventId == event->id) return data;
    return nullptr;
}

// The time window and the unlock state are only passed on as isOpen; IsActive has the last word.
IRaceEventManager::Events IRaceEventManager::GetUnlockedActiveEvents(bool includeCompletedEvents) const {
    return Filter(m_events, [&](const Shared<EventBase>& event) {
        const bool isOpen = IsInTimeWindow(event) && LiveEventsManager::IsEventUnlocked(event);
        return IsActive(*event, isOpen, includeCompletedEvents);
    });
}

// Doesn't ask IsActive, so this can be true while GetUnlockedActiveEvents returns an empty list.
bool IRaceEventManager::AnyUnlockedActiveEvents() const {
    return std::ranges::any_of(m_events, [&](const Shared<EventBase>& event) {
        return IsInTimeWindow(event) && LiveEventsManager::IsEventUnlocked(event);
    });
}

Guid IRaceEventManager::PreEntryCriteriaIDForEvent(const Shared<EventBase>& event) const {
    const Placed* placed = FindPlaced(event);
    return placed && placed->preEntryCriteria ? placed->preEntryCriteria->m_id : Guid();
}

// Reads the cost of the race that NextRace returns. Zero can also mean a null event or no next
// race, not just a free one.
int32_t IRaceEventManager::GetFuelCost(const Shared<EventBase>& event) const {
    const Shared<LiveEventRace> race = event ? NextRace(*event) : nullptr;
    return race ? race->fuelCost : 0;
}

int32_t IRaceEventManager::GetTicketCost(const Shared<EventBase>& event) const {
    const Shared<LiveEventRace> race = event ? NextRace(*event) : nullptr;
    return race ? race->ticketCost : 0;
}

DateTime IRaceEventManager::GetEventEndDate(const Shared<EventBase>& event) const {
    return event ? event->endDate : DateTime();
}

// Fills in only the ended part and leaves the rest at its default. A null event has not ended.
IRaceEventManager::Ending IRaceEventManager::HasEventEndedOrCompleted(const Shared<EventBase>& event) const {
    return {.ended = event && Game::ServerUtcDateTime() > GetEventEndDate(event)};
}

// Both ends are inclusive: at the exact endDate the event is still in its window and
// HasEventEndedOrCompleted doesn't yet report it as ended.
bool IRaceEventManager::IsInTimeWindow(const Shared<EventBase>& event) const {
    const DateTime now = Game::ServerUtcDateTime();
    return event && event->startDate <= now && now <= GetEventEndDate(event);
}

// Widens each event's window on both sides. With 2 days before and 1 after, an event running from
// noon on the 10th to noon on the 12th is listed from noon on the 8th to noon on the 13th.
IRaceEventManager::Events IRaceEventManager::GetEventsWithinDaysFromNow(double daysBefore,
                                                                        double daysAfter) const {
    constexpr double kDay = 86'400;
    const DateTime now = Game::ServerUtcDateTime();
    return Filter(m_events, [&](const Shared<EventBase>& event) {
        return event->startDate.AddSeconds(-daysBefore * kDay) <= now &&
               now <= event->endDate.AddSeconds(daysAfter * kDay);
    });
}

IRaceEventManager::Events IRaceEventManager::GetEventsForDailyEventInfo() const {
    return GetEventsWithinDaysFromNow(m_daily_event_info_preview_duration_days,
                                      m_daily_event_info_finished_duration_days);
}

void IRaceEventManager::OpenEventHasEndedPopup(const EventBase& event, LocalisationKeys message) {
    const auto data = Make<MessagePopupData>(LocaliseFormat(message, event.name.value_or("")),
                                             LocalisationKeys::BUTTON_OK, nullptr);
    EventRouter::Route(VantorUIEventCode::OpenPopup, List<Value>{PopupNames::MessagePopup, data});
}

// ---------------------------------------------------------------- requests

void IRaceEventManager::TakeRace(const Guid& raceToken, const Shared<Fuel>& fuel) {
    // The token goes into the payload of the current race, so that payload has to exist before the
    // answer arrives; otherwise the token is dropped.
    if (const auto& payload = CurrentRace::RaceEventPayload()) payload->NetworkRaceToken = raceToken;
    if (fuel) EventRouter::Route(GameEventCode::Network_ReceivedFuel, fuel);
}

void IRaceEventManager::ShowFailure(const char* path, const RequestFailure& failure) {
    Debug::LogError("{0}: {1} {2}", path, failure.status, failure.message);
    const auto error = Make<ErrorPayload>(path, failure.status, failure.message);
    EventRouter::Route(VantorUIEventCode::OpenOverlay,
                       List<Value>{OverlayNames::NetworkRequestOverlay, error});
}

}  // namespace torvex::game
