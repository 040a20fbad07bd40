// Milestones on the map, and how far the player is in them.
#include "game/live_events/milestone_event_manager.h"

#include "core/events/game_event_codes.h"
#include "game/cars/current_race.h"
#include "game/data/wire/sync_response.h"

namespace torvex::game {

DESCRIBE(MilestoneEventManager, IRaceEventManager) {}

MilestoneEventManager::MilestoneEventManager()
    : IRaceEventManager({.type = RaceEventType::Milestone,
                         .criteriaName = "MilestoneEvent",
                         .slots = &TierData::MilestoneEventSlotted,
                         .hubList = &TierData::MilestoneEventHubList,
                         .candidateSlots = {},
                         .removed = GameEventCode::Milestone_EventRemoved,
                         .ended = GameEventCode::Milestone_EventEnded,
                         .isSetUpOnArrival = true}) {}

void MilestoneEventManager::Subscribe() {
    IRaceEventManager::Subscribe();
    Follow(GameEventCode::Network_ReceivedMilestoneEvents,
           GameEventCode::Network_ReceivedMilestoneEventsPlayerData, &SyncEventsResponse::milestoneEvents,
           &SyncEventsResponse::milestonePlayerData);
}

// ---------------------------------------------------------------- on the map

Shared<LiveEventRace> MilestoneEventManager::NextRace(const EventBase& event) const {
    // The level helpers take a shared pointer while this method gets a plain reference, so the
    // event is fetched again by its id. Without an entry for the player the answer is the first
    // level.
    return GetPlayerLevelOrFirstLevel(GetMilestoneEvent(event.id));
}

// One for each level, so that a race finds its own by its number.
std::vector<Shared<RaceEventReward>> MilestoneEventManager::CreateRewards(const EventBase& event) const {
    // The list is flat, stage after stage, and its order must match the count in
    // LevelsOfFirstStages, as GetPreviousRaceEventReward reads it by race number. With stages of 3
    // and 4 levels, the third level of the second stage is at index 5. A null stage adds nothing
    // here and counts as nothing there.
    std::vector<Shared<RaceEventReward>> rewards;
    for (const Shared<MilestoneStage>& stage : static_cast<const MilestoneEvent&>(event).stages)
        if (stage)
            for (const Shared<MilestoneLevel>& level : stage->levels)
                rewards.push_back(LiveEventUtil::CreateRaceEventReward(
                    level, "MilestoneEvent - " + event.name.value_or("")));
    return rewards;
}

// Only of the player's current level. There is none behind the last.
Shared<RaceEventData> MilestoneEventManager::CreateRaceEventData(const EventBase& base, const Placed&) {
    const auto& event = static_cast<const MilestoneEvent&>(base);
    const auto entry = GetPlayerData(GetEvent(event.id));
    // Both stay 0 for a player who has not entered, so the race shown is the first level of the
    // first stage.
    const int32_t stage = entry ? entry->currentStage : 0, level = entry ? entry->currentLevel : 0;
    MilestoneEventPlayerData place;
    place.currentStage = stage;
    place.currentLevel = level;
    const Shared<MilestoneLevel> wanted = LiveEventUtil::CurrentLevel(event, place);
    // This check must stay ahead of the name below, which reads stages[stage] with no range check
    // of its own and relies on a level having been found there.
    if (!wanted) return nullptr;

    const Shared<RaceEventData> race = RaceFrom(*wanted);
    // Stage and level count from 0 but are shown from 1. At stage 1, level 2, in a stage of 5
    // levels and an event of 3 stages, the name ends in "3/5 2/3".
    race->Name = Format("{0} {1}/{2} {3}/{4}", event.name.value_or(""), level + 1,
                        event.stages[stage]->levels.Count(), stage + 1, event.stages.Count());
    // Stage 2, level 3 gives 203. The numbers stay apart as long as no stage has more than 100
    // levels; level 100 of stage 0 would share its number with level 0 of stage 1.
    race->ID = LiveEventUtil::CreateRaceEventGUID(event.id, level + 100 * stage);
    race->CarClass = event.carClass;
    race->Tier = event.tier;
    AddEntryCriteria(*race, wanted->entryCriteria);
    return race;
}

bool MilestoneEventManager::IsActive(const EventBase& base, bool isOpen, bool includeCompletedEvents) const {
    // An open event stays listed until the player has finished it. One that is no longer open
    // needs both the caller's wish for completed events and a registration.
    if (isOpen) return includeCompletedEvents || !HasPlayerFinished(base);
    return includeCompletedEvents && IsRegisteredForEvent(GetEvent(base.id));
}

bool MilestoneEventManager::HasPlayerFinished(const EventBase& event) const {
    return HasPlayerFinished(GetMilestoneEvent(event.id));
}

IRaceEventManager::Ending MilestoneEventManager::HasEventEndedOrCompleted(
    const Shared<EventBase>& event) const {
    const Event milestone = event.As<MilestoneEvent>();
    return milestone ? Ending{HasFinished(milestone), HasPlayerFinished(milestone)} : Ending{};
}

// ---------------------------------------------------------------- the event's time

bool MilestoneEventManager::HasStarted(const Event& event) {
    // Both ends belong to the event: at startDate it has started, and at endDate itself
    // HasFinished is still false. A null event has neither started nor finished.
    return event && Game::ServerUtcDateTime() >= event->startDate;
}
bool MilestoneEventManager::HasFinished(const Event& event) {
    return event && Game::ServerUtcDateTime() > event->endDate;
}
bool MilestoneEventManager::HasRegistrationStarted(const Event& event, DateTime now) {
    return event && now >= event->registrationStartDateTime;
}
bool MilestoneEventManager::HasRegistrationFinished(const Event& event, DateTime now) {
    return event && now > event->registrationEndDateTime;
}
bool MilestoneEventManager::WithinRegistrationPeriod(const Event& event) {
    // The time is read once and passed to both checks, so they judge the same moment. A null event
    // fails the first check, and so is never within the period.
    const DateTime now = Game::ServerUtcDateTime();
    return HasRegistrationStarted(event, now) && !HasRegistrationFinished(event, now);
}

// ---------------------------------------------------------------- stages and levels

bool MilestoneEventManager::HasPlayerFinished(const Event& event) const {
    const auto entry = GetPlayerData(event);
    return entry && entry->hasFinished;
}

Shared<MilestoneStage> MilestoneEventManager::GetCurrentStage(
    const Event& event, const Shared<MilestoneEventPlayerData>& playerData) {
    // A missing entry becomes -1, which the range check below turns into no stage.
    const int32_t stage = playerData ? playerData->currentStage : -1;
    return event && stage >= 0 && stage < event->stages.Count() ? event->stages[stage] : nullptr;
}

Shared<MilestoneLevel> MilestoneEventManager::GetCurrentLevel(const Event& event) const {
    const auto entry = GetPlayerData(event);
    return entry ? LiveEventUtil::CurrentLevel(*event, *entry) : nullptr;
}

Shared<MilestoneLevel> MilestoneEventManager::GetFirstLevel(const Event& event) {
    // A fresh entry stands for a player who has not begun, so the first level is found by the same
    // lookup as the current one.
    return event ? LiveEventUtil::CurrentLevel(*event, MilestoneEventPlayerData()) : nullptr;
}

Shared<MilestoneLevel> MilestoneEventManager::GetPlayerLevelOrFirstLevel(const Event& event) const {
    const Shared<MilestoneLevel> current = GetCurrentLevel(event);
    return current ? current : GetFirstLevel(event);
}

namespace {

int32_t LevelsOfFirstStages(const MilestoneEvent& event, int32_t stages) {
    int32_t levels = 0;
    // There is no range check on i, so callers must not pass more stages than the event has.
    for (int32_t i = 0; i < stages; ++i)
        if (event.stages[i]) levels += event.stages[i]->levels.Count();
    return levels;
}

}  // namespace

int32_t MilestoneEventManager::GetTotalNumberOfRaces(const Event& event) {
    return event ? LevelsOfFirstStages(*event, event->stages.Count()) : 0;
}

int32_t MilestoneEventManager::GetCurrentRaceNumber(const Event& event,
                                                    const Shared<MilestoneEventPlayerData>& playerData) {
    // Race numbers count from 1, and 0 means there is nothing to count. With stages of 3 and 4
    // levels, stage 1, level 2 is 3 + 2 + 1 = 6 of 7. A finished player is given the total, and
    // the std::min below keeps the sum within the list should currentStage lie behind the last
    // stage.
    if (!event || !playerData || event->stages.IsEmpty()) return 0;
    if (playerData->hasFinished) return GetTotalNumberOfRaces(event);
    return LevelsOfFirstStages(*event, std::min(playerData->currentStage, event->stages.Count() - 1)) +
           playerData->currentLevel + 1;
}

// ---------------------------------------------------------------- rewards

RewardItemData::Items MilestoneEventManager::GetAccruedMilestoneStageRewards(
    const Event& event, const RewardAggregatorSettings& settings) const {
    const auto rewards = RewardItemData::Items::New();
    m_rewardAggregator.AggregatePlayerMilestoneRewards(GetPlayerData(event), event, rewards, settings);
    return rewards;
}

RewardItemData::Items MilestoneEventManager::GetMilestoneStageRewards(
    const Shared<MilestoneStage>& stage, const RewardAggregatorSettings& settings) const {
    const auto rewards = RewardItemData::Items::New();
    m_rewardAggregator.AddStageRewards(stage, rewards, settings);
    return rewards;
}

// After a result the player is one race further, but not behind the last one.
Shared<RaceEventReward> MilestoneEventManager::GetPreviousRaceEventReward(const Event& event) const {
    const Placed* placed = FindPlaced(event);
    const auto entry = GetPlayerData(event);
    // Race numbers start at 1 and indexes at 0, which takes off one; the step forward after the
    // result takes off another. With the player now at race 6, the race just run was the fifth, at
    // 6 - 2 = 4. A finished player stays on the last number, so 7 gives 7 - 1 = 6. The std::max
    // keeps race 1 at index 0 instead of -1.
    const int32_t ahead = entry && entry->hasFinished ? 1 : 2;
    const auto index =
        static_cast<size_t>(entry ? std::max(GetCurrentRaceNumber(event, entry) - ahead, 0) : 0);
    return placed && index < placed->rewards.size() ? placed->rewards[index] : nullptr;
}

bool MilestoneEventManager::OpenedEventHasEndedPopup(const Shared<RaceEventPayload>& payload) const {
    if (!payload || payload->RaceEventType() != RaceEventType::Milestone) return false;
    const Event event = GetMilestoneEvent(payload->TierEvent());
    if (!event || Game::ServerUtcDateTime() < event->endDate) return false;
    OpenEventHasEndedPopup(*event, LocalisationKeys::MILESTONE_REMATCH_AFTER_EVENT_END_POPUP_MESSAGE);
    return true;
}

}  // namespace torvex::game
