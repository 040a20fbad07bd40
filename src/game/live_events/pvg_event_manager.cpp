// Ghost events on the map, and entering them.
#include "game/live_events/pvg_event_manager.h"

#include "core/events/game_event_codes.h"
#include "game/base/live_event_analytics.h"
#include "game/cars/current_race.h"
#include "game/data/api/pvg.h"
#include "game/data/wire/sync_response.h"
#include "game/data/wire/user_car.h"
#include "game/player/season_goals.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

// Puts ghost events on the map for the base class and enters the player into them. Subscribe ties
// the config, the events and the player's entries to the messages of a sync. The hooks NextRace,
// CreateRewards and CreateRaceEventData then turn an event's one challenge and one reward into a
// race on the map, and IsActive decides whether a closed event still counts. NetworkRegister hands
// the backend's answer to Receive before it tells listeners.
LocalisationKeys PvGRaceHistoryEntry::raceTrackKey() const {
    // A track name that doesn't parse gives None rather than an error.
    return TryParse<LocalisationKeys>(raceTrack.value_or("")).value_or(LocalisationKeys::None);
}

DESCRIBE(PVGMatchmakeSucessData, Record) {}
DESCRIBE(PVGEventManager, IRaceEventManager) { FIELDS(m_min_leaderboard_refresh_frequency); }

PVGEventManager::PVGEventManager()
    : IRaceEventManager({.type = RaceEventType::PvG,
                         .criteriaName = "PVGEvent",
                         .slots = &TierData::PvGEventSlotted,
                         .hubList = &TierData::PvGEventHubList,
                         .candidateSlots = {MapSlotIndex::PvG1, MapSlotIndex::PvG2, MapSlotIndex::PvGGlobal1,
                                            MapSlotIndex::PvGGlobal2, MapSlotIndex::PvGGlobal3},
                         .removed = GameEventCode::PVG_EventRemoved,
                         .ended = GameEventCode::PVG_EventEnded}) {}

void PVGEventManager::Subscribe() {
    IRaceEventManager::Subscribe();
    SubscribeTo(GameEventCode::Network_ReceivedPVGConfig, [this](const Value& payload) {
        // A payload of another type and an empty pointer both end up as null here, so either one
        // is logged and the config of an earlier sync stays in use.
        const auto config = payload.If<Shared<game::PvGConfig>>().value_or(nullptr);
        if (!config)
            return Debug::LogError("PVGEventManager:OnReceivedPVGConfig - expected to receive a PvGConfig.");
        m_config = config;
    });
    Follow(GameEventCode::Network_ReceivedPVGEvents, GameEventCode::Network_ReceivedPVGEventsPlayerData,
           &SyncEventsResponse::pvgEvents, &SyncEventsResponse::pvgPlayerData);
    // The check needs an event as well as the player's entry for it, so it hangs on the end of the
    // sync and not on either message alone.
    SubscribeTo(GameEventCode::Network_SyncSucceeded, [this] { CheckForPreviouslyQuitRaces(); });
}

// ---------------------------------------------------------------- on the map

Shared<LiveEventRace> PVGEventManager::NextRace(const EventBase& event) const {
    return static_cast<const PvGEvent&>(event).challenge;
}

// The list has exactly one element, which CreateRaceEventData reads with front(). An empty list
// would break that, while a null reward in it is allowed.
std::vector<Shared<RaceEventReward>> PVGEventManager::CreateRewards(const EventBase& event) const {
    return {LiveEventUtil::CreateRaceEventReward(static_cast<const PvGEvent&>(event).reward,
                                                 event.name.value_or(""))};
}

// Its opponent is only known once the player has picked one.
Shared<RaceEventData> PVGEventManager::CreateRaceEventData(const EventBase& event, const Placed& placed) {
    const Shared<PvGChallenge>& challenge = static_cast<const PvGEvent&>(event).challenge;
    if (!challenge) return nullptr;
    const std::string name = challenge->name.value_or("");
    const Shared<RaceEventData> race = RaceFrom(*challenge);
    // In tier 2, with the display name "Ghosts" and a challenge without a name, this gives "T2
    // Ghosts N/A".
    race->Name =
        Format("T{0} {1} {2}", event.tier, placed.tierEvent->DisplayName, name.empty() ? "N/A" : name);
    // The index is 0 because an event has a single challenge, so the same event gets the same race
    // ID each time.
    race->ID = LiveEventUtil::CreateRaceEventGUID(event.id, 0);
    race->Tier = event.tier;
    if (placed.rewards.front()) race->RewardID = placed.rewards.front()->m_id;
    AddEntryCriteria(*race, challenge->entryCriteria);
    return race;
}

bool PVGEventManager::IsActive(const EventBase& event, bool isOpen, bool includeCompletedEvents) const {
    // An open event is active whatever the flag says. A closed one gets past this line only when
    // completed events are wanted, and then counts while the player has an entry whose prizes
    // aren't ready yet.
    if (isOpen || !includeCompletedEvents) return isOpen;
    const auto entry = PlayerDataForEvent(GetEvent(event.id));
    return entry && !entry->prizesReady;
}

void PVGEventManager::OnForgotten(const Guid& eventId) {
    m_leaderboards.erase(eventId);
    m_raceHistories.erase(eventId);
}

// Both ends belong to the window, and the time is the server's, so the device's clock doesn't
// matter. A null event is outside.
bool PVGEventManager::InTimeWindowForPVGEvent(const Shared<PvGEvent>& event) {
    const DateTime now = Game::ServerUtcDateTime();
    return event && event->startDate <= now && now <= event->endDate;
}

bool PVGEventManager::IsHappyHourActive() { return VantorPlayerPrefs::GetBool(kTestHappyHourUI); }

// ---------------------------------------------------------------- entering

void PVGEventManager::NetworkRegister(const Shared<EventBase>& event, const Shared<UserCar>& car) {
    const Shared<PvGEvent> pvg = event.As<PvGEvent>();
    if (!pvg || !car) return;
    Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::PvG,
                                  Analytics::CurrencyContextCategory::PvGRegistration, pvg->name.value_or(""),
                                  pvg->id.ToString(), Format("{0}", pvg->tier));
    const bool hasGoals =
        IsGoalTypeActive({GoalTypeEnum::EnterPvGEvent, GoalTypeEnum::Spend, GoalTypeEnum::Hold});
    Ask(Api::PvGRegister, {pvg->id, car->userCarId, hasGoals})
        .OnSuccess(this, [this, pvg, car](const PvGRegisterResponse& response) {
            // Entry and event are both received before PVG_RegisteredForEvent goes out, so its
            // listeners run after the manager has taken them.
            Receive(response.pvgEventPlayerData);
            Receive(response.pvgEvent);
            Analytics::PvGEvents::Register(pvg, car);
            EventRouter::Route(GameEventCode::PVG_RegisteredForEvent,
                               List<Value>{response.pvgEvent, response.pvgEventPlayerData});
        });
}

}  // namespace torvex::game
