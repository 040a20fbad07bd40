// Milestones: stages of levels, each against a recorded drive, for tickets.
#pragma once

#include "game/data/events/milestone_event.h"
#include "game/events/live_event_manager.h"

namespace torvex::game {

class MilestoneEventManager : public LiveEventManager {
    REGISTERED(MilestoneEventManager)
public:
    Shared<MilestoneEvent> GetMilestoneEvent(const Shared<TierEvent>& tierEvent) const {
        return FindEvent(tierEvent).As<MilestoneEvent>();
    }
    Shared<MilestoneEventPlayerData> GetPlayerData(const Shared<MilestoneEvent>& event) const {
        return FindPlayerData(event).As<MilestoneEventPlayerData>();
    }
    Shared<MilestoneLevel> GetCurrentLevel(const Shared<MilestoneEvent>& event) const;
    // True when the race's event is over; the player has then been told.
    bool OpenedEventHasEndedPopup(const Shared<RaceEventPayload>& payload) const;

    void NetworkRetryRace(const MilestoneEvent& event, const Guid& raceToken);

protected:
    void Subscribe() override;
};

}  // namespace torvex::game
