/*
 * Fetches live events, passes them on, and keeps what the player has already seen in the event
 * hub. OnUpdate sends a request when one is due; ReceiveEvents routes the whole response and then
 * its parts to the listeners, so the only event kept here is the one to focus on. A manager is
 * found from an event by its kind, through the overload for RaceEventType. OnStart replaces the
 * marks in memory with the saved ones, so it has to run before they are asked for or changed.
 */
#include "game/live_events/live_events_manager.h"

#include "core/events/game_event_codes.h"
#include "engine/devgui/gui.h"
#include "engine/store/data_folder.h"
#include "game/clubs/club_manager.h"
#include "game/data/api/sync.h"
#include "game/data/wire/sync_response.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/live_events/smash_event_manager.h"
#include "game/player/user_tier_manager.h"

namespace torvex::game {
namespace {

std::string SaveDataFile() { return DataFolder() + LiveEventsManager::kSaveDataFilePath; }

}  // namespace

DESCRIBE(LiveEventsManager, EventSubscriber) {
    DEVELOPER_PAGE("Live Events");
    FIELDS(m_eventsSyncTime, m_minimumEventSyncTime);
}

Ref<game::LiveEventsManager> GameManagers::LiveEventsManager() {
    return Game::Get()->Find<game::LiveEventsManager>();
}

void LiveEventsManager::OnStart() { m_userEventsSaveData = UserEventsSaveData::LoadDataFile(SaveDataFile()); }

// ---------------------------------------------------------------- who has which kind

Ref<IRaceEventManager> LiveEventsManager::GetEventManager(RaceEventType type) {
    // Checked here because the other overloads come through this one, so they also give null
    // without a game.
    if (!Game::Exists()) return nullptr;
    switch (type) {
        case RaceEventType::LiveLadder: return Game::PVELadderManager();
        case RaceEventType::PvG: return Game::PVGEventManager();
        case RaceEventType::Smash: return Game::SmashEventManager();
        case RaceEventType::Milestone: return Game::MilestoneEventManager();
        default: return nullptr;
    }
}

Ref<IRaceEventManager> LiveEventsManager::GetEventManager(LiveEventType type) {
    switch (type) {
        case LiveEventType::Ladder: return GetEventManager(RaceEventType::LiveLadder);
        case LiveEventType::PvG: return GetEventManager(RaceEventType::PvG);
        case LiveEventType::Smash: return GetEventManager(RaceEventType::Smash);
        case LiveEventType::Milestone: return GetEventManager(RaceEventType::Milestone);
        default: return nullptr;
    }
}

LiveEventType LiveEventsManager::GetLiveEventType(const Shared<EventBase>& event) {
    // The kind follows from the event's class, not from a field. Any other class gives None, for
    // which GetEventManager returns null.
    if (event.As<PvGEvent>()) return LiveEventType::PvG;
    if (event.As<LadderEvent>()) return LiveEventType::Ladder;
    if (event.As<SmashEvent>()) return LiveEventType::Smash;
    return event.As<MilestoneEvent>() ? LiveEventType::Milestone : LiveEventType::None;
}

RaceEventType LiveEventsManager::GetRaceEventType(const Shared<EventBase>& event) {
    switch (GetLiveEventType(event)) {
        case LiveEventType::PvG: return RaceEventType::PvG;
        case LiveEventType::Ladder: return RaceEventType::LiveLadder;
        case LiveEventType::Smash: return RaceEventType::Smash;
        case LiveEventType::Milestone: return RaceEventType::Milestone;
        default: return RaceEventType::None;
    }
}

// A hub event needs a tier event from its manager first; after that UserTierManager decides, as it
// does for events of the map.
bool LiveEventsManager::IsEventUnlocked(const Shared<EventBase>& event) {
    // The event hub lists one from the first look at the events after its start.
    if (!event ||
        (event->slotIndex == MapSlotIndex::Hub && !GetEventManager(event)->GetTierEventForEvent(event)))
        return false;
    return UserTierManager::GetEventState(event->carClass, event->tier, GetRaceEventType(event),
                                          event->slotIndex, event->id) == RaceEventState::Unlocked;
}

// ---------------------------------------------------------------- fresh events

// The season of clubs comes with the events: a claim ends one, and points that count for none mean that the next has
// begun.
void LiveEventsManager::Subscribe() {
    m_refresh.Subscribe();
    SubscribeTo(ClubSeasonLeaderboardEventCode::Club_SeasonClaimReward, [this](const Value& response) {
        if (!response.IsNothing()) SyncWhenAllowed();
    });
    SubscribeTo(ClubEventCode::Network_ReceivedUserClubPointsPrize, [this] {
        if (!Game::ClubManager()->SeasonLeaderboard()->SeasonActive()) SyncWhenAllowed();
    });
}

void LiveEventsManager::OnUpdate() {
    // A due sync waits while a request is still out, so two never overlap.
    if (m_refresh.IsDue() && !WaitingForNetworkResponse()) SyncEvents();
}

void LiveEventsManager::SyncEvents() {
    // Restarted when the request goes out, not when the answer comes. Nothing here reacts to a
    // failure, so the next try is left to the timer.
    m_refresh.Restart();
    m_request = Request(Api::SyncEvents, kQuiet).OnSuccess(this, [this](SyncEventsResponse& response) {
        ReceiveEvents(Shared<SyncEventsResponse>(&response));
    });
}

void LiveEventsManager::ReceiveEvents(const Shared<SyncEventsResponse>& response) {
    // Asked again on arrival, because syncing may have been forbidden while the request was on its
    // way. The answer is then dropped whole, and a new fetch is requested without delay.
    if (!m_refresh.IsAllowed()) {
        m_refresh.FetchIn(0);
        return Debug::LogWarning(
            "LiveEventsManager:SyncEvents ignoring SyncEventsResponse as m_canSyncEvents is false.");
    }
    EventRouter::Route(GameEventCode::LiveEvents_ReceivedEvents, response);
    EventRouter::Route(GameEventCode::LiveEvents_SyncedEvents, response);
    EventRouter::Route(GameEventCode::Network_ReceivedEventLinkedOffers, response->eventLinkedOfferHistory);
    EventRouter::Route(ClubSeasonLeaderboardEventCode::Network_ReceivedClubSeason, response->clubSeason);
    EventRouter::Route(ClubSeasonLeaderboardEventCode::Network_ReceivedClubSeasonReward,
                       response->clubSeasonRewards);
}

// ---------------------------------------------------------------- the hub's events

void LiveEventsManager::RefreshHubEventToFocus() {
    // Cleared before the first return, so a selected car that is still waiting leaves no event to
    // focus on.
    m_hubEventToFocus = nullptr;
    const DateTime now = Game::ServerUtcDateTime();
    // Nobody is led to a race that his car can't start, nor to one that none of his cars may enter.
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    if (car && car->isWaitingForFusionTimer(now)) return;
    for (const RaceEventType type : UserTierManager::kLiveEventRaceEventTypes) {
        const Ref<IRaceEventManager> manager = GetEventManager(type);
        if (!manager) continue;
        for (const Shared<EventBase>& event : manager->GetUnlockedActiveEvents()) {
            if (event->slotIndex != MapSlotIndex::Hub || !event->focusOnMap) continue;
            if (manager->IsRegisteredForEvent(event) || now > event->registrationEndDateTime) continue;
            if (IsHubEventFocused(event->id)) continue;
            // Asked last, as it may walk through all owned cars. With true, criteria that the
            // garage as a whole can fulfil count as met, too.
            const EntryCriteriaResult entry =
                LiveEventUtil::EvaluateEntryCriteria(manager->PreEntryCriteriaIDForEvent(event), true);
            // The criteria may be met with a null car, when they are unknown and no car is
            // selected. The car may also be one that still waits, if no ready one fulfils them.
            if (!entry.isMet || !entry.car || entry.car->isWaitingForFusionTimer(now)) continue;
            // The first match wins and isn't marked as focused here, so it can come up again on
            // each refresh until AddHubEventFocused stores its ID.
            m_hubEventToFocus = event;
            return;
        }
    }
}

void LiveEventsManager::AddHubEventFocused(const Guid& id) {
    // The change is made in memory first; CheckSavedData then gets the path that OnStart loads
    // from. The three methods below keep the same order.
    m_userEventsSaveData.AddEventFocused(id);
    m_userEventsSaveData.CheckSavedData(SaveDataFile());
}
void LiveEventsManager::RemoveHubEventFocused(const Guid& id) {
    m_userEventsSaveData.RemoveEventFocused(id);
    m_userEventsSaveData.CheckSavedData(SaveDataFile());
}
void LiveEventsManager::AddHubEventIntroduced(const Guid& id) {
    m_userEventsSaveData.AddEventIntroduced(id);
    m_userEventsSaveData.CheckSavedData(SaveDataFile());
}
void LiveEventsManager::RemoveHubEventIntroduced(const Guid& id) {
    m_userEventsSaveData.RemoveEventIntroduced(id);
    m_userEventsSaveData.CheckSavedData(SaveDataFile());
}
void LiveEventsManager::AddListedEvents(const std::vector<Shared<EventBase>>& events) {
    // Known IDs are passed over, and the file is dealt with once after the loop. With ten events
    // listed, two of them new, there are two additions and one call of CheckSavedData.
    for (const Shared<EventBase>& event : events)
        if (!IsHubEventIntroduced(event->id)) m_userEventsSaveData.AddEventIntroduced(event->id);
    m_userEventsSaveData.CheckSavedData(SaveDataFile());
}

// Focused and introduced marks share the same data, so both are lost. The copy in memory is reset
// as well, or the old IDs would still be found until the next start.
void LiveEventsManager::DestroyDataFile() {
    UserEventsSaveData::DestroyDataFile(SaveDataFile());
    m_userEventsSaveData = {};
}

// ---------------------------------------------------------------- developers

void LiveEventsManager::RenderDebugPanel() {
    m_refresh.RenderDebugPanel(WaitingForNetworkResponse());
    if (Gui::Button("Clear Hub Events Focused")) DestroyDataFile();
}

}  // namespace torvex::game
