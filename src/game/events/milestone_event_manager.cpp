/*
 * Feeds milestone events and the player's entries into the lists of the base class, and answers
 * from them which level is current and whether a race's event has ended. A retry sends the event's
 * id and the race token to the backend, then hands the entry, token and fuel of the answer to the
 * base class.
 */
#include "game/events/milestone_event_manager.h"

#include "game/data/api/milestones.h"
#include "game/data/events/live_event_util.h"

namespace torvex::game {

DESCRIBE(MilestoneEventManager, LiveEventManager) {}

void MilestoneEventManager::Subscribe() {
    Follow<MilestoneEvent, MilestoneEventPlayerData>(
        GameEventCode::Network_ReceivedMilestoneEvents,
        GameEventCode::Network_ReceivedMilestoneEventsPlayerData);
}

Shared<MilestoneLevel> MilestoneEventManager::GetCurrentLevel(const Shared<MilestoneEvent>& event) const {
    const Shared<MilestoneEventPlayerData> entry = GetPlayerData(event);
    return entry ? LiveEventUtil::CurrentLevel(*event, *entry) : nullptr;
}

bool MilestoneEventManager::OpenedEventHasEndedPopup(const Shared<RaceEventPayload>& payload) const {
    if (!payload || payload->RaceEventType() != RaceEventType::Milestone) return false;
    const Shared<MilestoneEvent> event = GetMilestoneEvent(payload->TierEvent());
    // The end moment itself counts as over. An unknown event gives false without a popup, so false
    // does not prove that the event still runs.
    if (!event || Game::ServerUtcDateTime() < event->endDate) return false;
    OpenEventHasEndedPopup(*event, LocalisationKeys::MILESTONE_REMATCH_AFTER_EVENT_END_POPUP_MESSAGE);
    return true;
}

void MilestoneEventManager::NetworkRetryRace(const MilestoneEvent& event, const Guid& raceToken) {
    const auto take = [this](const MilestoneEventRetryRaceResponse& response) {
        Take(response.milestoneEventPlayerData);
        TakeRace(response.raceToken, response.fuel);
    };
    m_request = Request(Api::MilestoneRetryRace, {event.id, raceToken}).OnSuccess(this, take);
}

}  // namespace torvex::game
