// Ladders: one race after the other against computer drivers, for tickets.
#pragma once

#include "game/events/live_event_manager.h"

namespace torvex::game {

class PVELadderManager : public LiveEventManager {
    REGISTERED(PVELadderManager)
public:
    Shared<LadderEvent> LadderEventForTierEvent(const Shared<TierEvent>& tierEvent) const {
        return FindEvent(tierEvent).As<LadderEvent>();
    }
    Shared<LadderEventPlayerData> PlayerDataForEvent(const Shared<LadderEvent>& event) const {
        return FindPlayerData(event).As<LadderEventPlayerData>();
    }
    // True when the race's ladder is over or climbed; the player has then been told.
    bool OpenedEventHasEndedPopup(const Shared<RaceEventPayload>& payload) const;

    void NetworkRaceRetry(const Shared<TierEvent>& tierEvent);  // the pending race, for tickets and fuel

protected:
    void Subscribe() override;
    void CarryOver(const EventBase& older, EventBase& newer) const override;
};

}  // namespace torvex::game
